// Los iconos de línea: acompañan a su palabra, siempre a la izquierda, sólo para reconocerla antes.
import { TRAZOS } from './trazos.ts';

export { TRAZOS };

/** El icono de cada sección del panel, por su `data-seccion`. */
export const SECCIONES: Readonly<Record<string, string>> = {
  decisiones: 'celular',
  notas: 'nota',
  equipo: 'lado',
  rubros: 'lista',
  destraba: 'candado',
  visitas: 'lugar',
  calendario: 'calendario',
  instruir: 'lapiz',
  falta: 'espera',
  revisar: 'revisar',
  pendientes: 'pregunta',
  cliente: 'sobre',
  'pedir-equipo': 'equipo',
  ficha: 'ficha',
  firmar: 'firma',
  calidad: 'escudo',
  carta: 'documento',
  distancia: 'celular',
  sostenido: 'aviso',
  mejoras: 'mejora',
  trabaja: 'medidor',
  sat: 'bajar',
  contexto: 'edificio',
  grupo: 'grupo',
  accesos: 'ojo',
  agenda: 'agenda',
  toma: 'caja',
  'de-equipo': 'compus',
};

/** El dibujo de un icono, o nada si no existe. */
export function svg(nombre: string): string {
  if (!Object.hasOwn(TRAZOS, nombre)) return '';
  return `<svg class="icono" data-icono="${nombre}" viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-width="2" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true">${TRAZOS[nombre]}</svg>`;
}

let dibujados: Map<string, Node> | null = null;

/** Otro igual al que ya se leyó: la página lleva cientos, y leer cada uno cuesta más que todo lo demás al abrir. */
function dibujo(nombre: string): Node | undefined {
  if (!dibujados) {
    const molde = document.createElement('template');
    const nombres = Object.keys(TRAZOS);
    molde.innerHTML = nombres.map(svg).join('');
    const { children } = molde.content;
    dibujados = new Map(nombres.map((uno, i) => [uno, children[i]!]));
  }
  return dibujados.get(nombre)?.cloneNode(true);
}

const esIcono = (elemento: Element | null) => elemento?.classList.contains('icono') ?? false;

/** Pone los iconos que falten en las secciones y en lo marcado con `data-icono`; contesta cuántos. */
export function poner(raiz: ParentNode): number {
  let puestos = 0;
  for (const seccion of raiz.querySelectorAll<HTMLElement>('.plegable[data-seccion]')) {
    const nombre = seccion.querySelector('.plegable-nombre');
    if (!nombre || esIcono(nombre.previousElementSibling)) continue;
    const icono = dibujo(SECCIONES[seccion.dataset.seccion!] ?? '');
    if (!icono) continue;
    nombre.before(icono);
    puestos++;
  }
  for (const elemento of raiz.querySelectorAll<HTMLElement>('[data-icono]:not(.icono)')) {
    if (esIcono(elemento.firstElementChild)) continue;
    const icono = dibujo(elemento.dataset.icono!);
    if (!icono) continue;
    elemento.prepend(icono);
    puestos++;
  }
  return puestos;
}

const RENGLONES = (color: string) =>
  `<path d="M8 15h12M8 19h12M8 23h12M8 27h7" stroke="${color}" stroke-width="1.6" stroke-linecap="round"/>`;
const TIPOS: readonly [RegExp, string][] = [
  [
    /\.(xlsx|xlsm|xls|csv)$/i,
    '<path d="M7.5 14.5h13v13h-13zM7.5 18.8h13M7.5 23.2h13M14 14.5v13" stroke="#1E8E4F" stroke-width="1.6" stroke-linejoin="round"/>',
  ],
  [/\.(docx|doc|rtf)$/i, RENGLONES('#2F6BDE')],
  [/\.pdf$/i, '<path d="M1 18h26v9H1z" fill="#D2453B"/>'],
];

/** El documento de un archivo, como lo dibuja el sistema: una hoja con la marca de su tipo. */
export function iconoArchivo(nombre: string): string {
  const marca = TIPOS.find(([final]) => final.test(nombre))?.[1] ?? RENGLONES('#8A93A6');
  return `<svg class="archivo-svg" viewBox="0 0 28 34" fill="none" aria-hidden="true"><path d="M4 .5h13.5l10 10V30a3.5 3.5 0 0 1-3.5 3.5H4A3.5 3.5 0 0 1 .5 30V4A3.5 3.5 0 0 1 4 .5z" fill="#fff" stroke="#000" stroke-opacity=".28"/><path d="M17.5.5V8a2.5 2.5 0 0 0 2.5 2.5h7.5" stroke="#000" stroke-opacity=".28"/>${marca}</svg>`;
}
