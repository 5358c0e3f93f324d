// Un párrafo de más de cuatro renglones se corta con «Ver más».
import { ver } from '../../../texto/comun/comillas.ts';
import { listaLarga, pareceLista } from '../../../texto/comun/parrafos.ts';
import { type LugarEnPantalla, lugarDe, regresarA } from '../desplazar.ts';
import { con, nodo } from '../nodo.ts';
import { enPantalla } from '../pantalla.ts';
import { vecinos } from '../vecinos.ts';
import { abiertasAqui } from './abiertas.ts';
import { altoDe, altoDeRenglon, partirEnPantalla } from './partir.ts';

/** Los textos que se cortan, por su clase y dónde están. */
const PARRAFOS = [
  ':is(.fila-lista, .papel, .visita-cuerpo, .mientras-fila) .nota-papel',
  ':is(.fila-cuerpo, .visita-cuerpo) > p',
  '.fila-lista :is(.recomienda-papel, .hoy-papel, .detalle-trabaja, .detalle, .fundamento-papel)',
  '.fila-lista .aviso-respuesta span:not(.aviso-titulo)',
  '#ficha-entraron-filas .nombre-papel',
  '#aviso-visita-nota, #sostenido-espera-nota, #pendientes-nota, #contexto-tamano-aviso, #indicios-nota',
  ':is(.pregunta.en-visor, .fila-lista) :is(.pregunta-texto, .pregunta-detalle dd)',
  '.pregunta.choca :is(.pregunta-texto, .pregunta-detalle dd)',
  '.cliente-carta > p:not(.titulo), .cliente-carta .renglon-carta',
  ':is(#costo-cuerpo, #lecciones-cuerpo, #opinion-cuerpo, .lecciones-anterior) > p',
  '.fila-lista :is(.contexto-renglon, .cuadre-renglon, .excelencia-renglon, .semaforo-renglon)',
  // Lo que escribieron el cliente y el equipo.
  '.respuesta-punto > p, .respuesta-resumen',
  '.pendiente-detalle .dd-texto',
  '.renglon-largo:not(.entero)',
].join(', ');

const NUNCA = '.como-cuerpo, [hidden], button';
const RENGLONES = 4;
const ALTO_SI_NO_SE_SABE = 20;
const LETRAS_DE_LA_CLAVE = 120;
/** Con éstas, un texto de corrido cabe en sus renglones hasta en la ventana más angosta: no hay que medirlo. */
const LETRAS_QUE_CABEN = 60;

interface Corte {
  boton: HTMLButtonElement;
  /** Los párrafos que se agregaron al abrirlo. */
  pedazos: HTMLElement[];
}
const cortes = new WeakMap<HTMLElement, Corte>();

/** El corte de un párrafo, mientras su botón siga en la página. */
const corteDe = (parrafo: HTMLElement) => {
  const corte = cortes.get(parrafo);
  return corte?.boton.isConnected ? corte : undefined;
};

const esCorto = (parrafo: HTMLElement) =>
  parrafo.childElementCount < 2 && (parrafo.textContent ?? '').length <= LETRAS_QUE_CABEN;

const cabe = (parrafo: HTMLElement) =>
  esCorto(parrafo) ||
  altoDe(parrafo) <= RENGLONES * (altoDeRenglon(parrafo) ?? ALTO_SI_NO_SE_SABE) + 2;

/**
 * Lo que sigue a su etiqueta en el mismo renglón, cortado empieza en otro: se corta sólo si ahí tampoco cabe. Si no, su «Ver
 * más» no enseñaría nada, y se pondría y se quitaría cada vez.
 */
function siguenSinCaber(largos: readonly HTMLElement[]): HTMLElement[] {
  const enLinea = largos.filter(parrafo => getComputedStyle(parrafo).display === 'inline');
  for (const parrafo of enLinea) parrafo.classList.add('cortado');
  const caben = new Set(enLinea.filter(cabe));
  for (const parrafo of enLinea) parrafo.classList.remove('cortado');
  return largos.filter(parrafo => !caben.has(parrafo));
}

/** Es la misma antes y después de que las reglas de texto pasen por el párrafo. */
const claveDe = (texto: string | null) =>
  `parrafo:${ver(texto ?? '').slice(0, LETRAS_DE_LA_CLAVE)}`;

/** Le quita su corte a un párrafo que ya cabe. */
export function quitarCorteSiCabe(parrafo: HTMLElement): void {
  const corte = corteDe(parrafo);
  if (!corte || !parrafo.matches('.cortado') || !enPantalla(parrafo) || !cabe(parrafo)) return;
  parrafo.classList.remove('cortado');
  corte.boton.remove();
}

/** Corta los párrafos largos de unas cajas que se ven; `alCambiar` corre al abrir o cerrar uno. */
export function cortarEn(
  cajas: readonly HTMLElement[],
  alCambiar: (parrafo: HTMLElement) => void,
): void {
  const todos = cajas
    .flatMap(caja => [...caja.querySelectorAll<HTMLElement>(PARRAFOS)])
    .filter(p => !p.closest(NUNCA));
  const nuevos: HTMLElement[] = [];
  for (const parrafo of todos) {
    if (parrafo.matches('.cortado')) quitarCorteSiCabe(parrafo);
    else if (parrafo.dataset.partido === undefined && !corteDe(parrafo))
      for (
        let uno: HTMLElement | null = parrafo;
        uno === parrafo || uno?.matches(PARRAFOS);
        uno = plegarLista(uno)
      )
        nuevos.push(uno);
  }
  // Primero se mide todo y después se escribe: así la página se acomoda una sola vez.
  const largos = siguenSinCaber(nuevos.filter(parrafo => !cabe(parrafo)));
  const textos = new Map(largos.map(parrafo => [parrafo, parrafo.textContent ?? '']));
  const pedazos = partirEnPantalla(largos.filter(p => abiertasAqui.has(claveDe(p.textContent))));
  for (const [parrafo, texto] of textos)
    cortar(parrafo, texto, pedazos.get(parrafo) ?? [], alCambiar);
}

/** Una enumeración larga escrita con comas sale de su párrafo, plegada bajo su título. Contesta el texto que la sigue. */
function plegarLista(parrafo: HTMLElement): HTMLElement | null {
  const texto = parrafo.textContent ?? '';
  if (!pareceLista(texto)) return null;
  if (!vecinos.listaPlegada || parrafo.dataset.lista !== undefined) return null;
  if (parrafo.querySelector('.lista-larga') || parrafo.closest('.cliente-carta')) return null;
  // El que trae su botón, como «Ver la norma», lo perdería; el de las citas se pinta otra vez con los libros que haya.
  if (parrafo.dataset.citas !== undefined || parrafo.querySelector('button')) return null;
  // En «Recomiendo: Pedir: la balanza, el acta…» la lista es la de «Pedir».
  const etiqueta = parrafo.querySelector(':scope > .etiqueta-renglon');
  const trasEtiqueta = etiqueta && listaLarga(texto.slice(etiqueta.textContent!.length));
  const lista = trasEtiqueta ?? listaLarga(texto);
  if (!lista) return null;
  parrafo.dataset.lista = '';
  parrafo.textContent = [lista.antes, `${lista.titulo}:`].filter(Boolean).join(' ');
  if (trasEtiqueta) parrafo.prepend(etiqueta, ' ');
  const despues = lista.despues ? nodo('span', 'nota-papel', lista.despues) : null;
  parrafo.after(vecinos.listaPlegada(lista), ...(despues ? [despues] : []));
  return despues;
}

/** Le pone su botón a un párrafo largo, que empieza cortado o ya partido si estaba abierto. */
function cortar(
  parrafo: HTMLElement,
  completo: string,
  pedazos: HTMLElement[],
  alCambiar: (parrafo: HTMLElement) => void,
) {
  const clave = claveDe(completo);
  const boton = nodo('button');
  const corte: Corte = { boton, pedazos };
  cortes.set(parrafo, corte);
  let lugar: LugarEnPantalla | null = null;

  function pintar(abierto: boolean) {
    const conFoco = document.activeElement === boton;
    parrafo.classList.toggle('cortado', !abierto);
    boton.textContent = abierto ? 'Ver menos' : 'Ver más';
    boton.className = `boton-texto press ${abierto ? 'ver-menos-parrafo' : 'ver-mas-parrafo'}`;
    (corte.pedazos.at(-1) ?? parrafo).after(boton);
    if (conFoco) boton.focus({ preventScroll: true });
  }

  function abrir() {
    abiertasAqui.add(clave);
    parrafo.classList.remove('cortado');
    corte.pedazos = partirEnPantalla([parrafo]).get(parrafo) ?? [];
    pintar(true);
  }

  function cerrar() {
    abiertasAqui.delete(clave);
    // Un párrafo con una palabra del glosario nunca se partió: su texto se queda como está.
    if (corte.pedazos.length > 0) parrafo.textContent = completo;
    for (const pedazo of corte.pedazos.splice(0)) pedazo.remove();
    delete parrafo.dataset.partido;
    pintar(false);
  }

  boton.addEventListener('click', clic => {
    if (boton.matches('.ver-mas-parrafo')) {
      lugar = clic.isTrusted ? lugarDe(boton) : null;
      abrir();
      alCambiar(parrafo);
      return;
    }
    cerrar();
    alCambiar(parrafo);
    // «Cerrar todo» también pica aquí, y él cuida la vista.
    if (!clic.isTrusted) return;
    regresarA(boton, lugar);
    quitarCorteSiCabe(parrafo);
  });
  pintar(abiertasAqui.has(clave));
}

/** Un texto fijo que se corta: repetirlo no mueve nada. */
export function ponerTextoCortable(elemento: HTMLElement | null, texto: string): void {
  if (!elemento || elemento.dataset.texto === texto) return;
  elemento.dataset.texto = texto;
  const corte = cortes.get(elemento);
  for (const sobra of [corte?.boton, ...(corte?.pedazos ?? [])]) sobra?.remove();
  cortes.delete(elemento);
  elemento.classList.remove('cortado');
  delete elemento.dataset.partido;
  elemento.textContent = texto;
}

/** Un renglón de lista cuyo texto se corta sin perder su viñeta. */
export const renglonLargo = (texto: string): HTMLLIElement =>
  con(nodo('li'), nodo('span', 'renglon-largo', texto));
