// Las normas que cita una tarjeta: cuáles están por verificar, y el botón que lleva a cada una.
//
//   conCitas(nodo('p', 'pregunta-texto'), pregunta.texto)
//
// Cuando al despacho le llega o le falta un libro, todo lo que cita se vuelve a pintar solo.

import { renglonesConAlgo, textoDeTarjeta } from '../../../asistente/chat/renderer/texto/cortos.ts';
import type { OpcionesDePintar } from '../../../asistente/chat/renderer/texto/linea.ts';
import { comoSeVe } from '../../../asistente/chat/renderer/texto/markdown.ts';
import { subrayar } from '../../../cimientos/glosario/renderer/glosario.ts';
import { abriendo } from '../../../cimientos/piezas/renderer/botones/abrir.ts';
import { boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { partesDe, sinTocar } from '../../../cimientos/texto/comun/aceptar.ts';
import { nombreCorto, porVerificar, separar } from '../../../cimientos/texto/comun/citas.ts';
import { oraciones } from '../../../cimientos/texto/comun/parrafos.ts';
import { librosQueFaltan } from './actuales.ts';

/** Las que tienen dónde leerse. */
export const NIA_CITADA =
  /\bNIA\s+\d{3}|\b(?:LISR|LIVA|LIEPS|CFF|LFD|LSS|LFT|LGSM|CCF|RLISR|RLIVA|RCFF)\b|\bNIF\s+[A-E]-\d+|c[óo]digo fiscal de la federaci[óo]n|ley del impuesto/i;

const TOPE = 160;
const VER = 'Ver la norma';
const NO_ABRIO = 'No se pudo abrir tu navegador.';

const notas = new WeakMap<Element, HTMLElement>();

/** El renglón que dice qué se abrió; uno por caja, sea cual sea el botón. */
function notaDe(caja: Element): HTMLElement {
  const nota = notas.get(caja) ?? nodo('div', 'nota-norma');
  notas.set(caja, nota);
  nota.role = 'status';
  // Dentro de un párrafo cortado con «Ver más» no se leería: va después de él.
  const cortado = caja.closest('.cortado');
  if (cortado) cortado.after(nota);
  else caja.append(nota);
  return nota;
}

/** El botón de una cita, o null si no hay dónde leerla. Lo que se abrió se dice en `caja`. */
export function botonNorma(cita: string, caja?: Element, rotulo = VER): HTMLButtonElement | null {
  if (!NIA_CITADA.test(cita)) return null;
  const suyo = boton('boton-texto chico ver-norma', rotulo, async clic => {
    // La tarjeta donde vive no se entera.
    clic.stopPropagation();
    const dicho = await abriendo(varemo.verNorma(cita).catch(() => ({ error: NO_ABRIO })));
    const nota = notaDe(caja ?? suyo.parentElement!);
    const error = 'error' in dicho ? dicho.error : '';
    nota.classList.toggle('es-error', error !== '');
    // Aunque diga lo mismo que antes: es lo que contestó este clic.
    nota.textContent = 'error' in dicho ? error : `${dicho.nombre}: ${dicho.texto}`;
  });
  return suyo;
}

const seAbren = (cita: string) => separar(cita).filter(norma => NIA_CITADA.test(norma));
const botonesDe = (normas: readonly string[], caja?: Element) =>
  normas.map(uno => botonNorma(uno, caja, normas.length > 1 ? `Ver ${nombreCorto(uno)}` : VER)!);

/** El de cada norma de una cita. */
export const botonesNorma = (cita: string, caja?: Element): HTMLButtonElement[] =>
  botonesDe(seAbren(cita), caja);

const impar = (texto: string, marca: string) => texto.split(marca).length % 2 === 0;
const abierta = (texto: string) => impar(texto, '**') || impar(texto, '`');

/** Párrafos cortos; cada cita acaba el suyo, para que su botón quede junto. */
function parrafosDe(texto: string, citas: readonly string[]): string[] {
  const hechos: string[] = [];
  let actual = '';
  for (const oracion of oraciones(texto)) {
    if (actual && !abierta(actual) && actual.length + 1 + oracion.length > TOPE) {
      hechos.push(actual);
      actual = '';
    }
    actual = actual ? `${actual} ${oracion}` : oracion;
    if (!abierta(actual) && citas.some(cita => oracion.replaceAll('**', '').includes(cita))) {
      hechos.push(actual);
      actual = '';
    }
  }
  return actual ? [...hechos, actual] : hechos;
}

export interface OpcionesDeCitas extends OpcionesDePintar {
  /** Lo que alguien acepta: como está escrito, sin nada plegado. */
  entero?: boolean;
  /** Lo mismo, en un solo texto seguido, sin párrafos. */
  plano?: boolean;
}

const literales = (texto: string): Node[] =>
  partesDe(texto).map(uno => (uno.fuerte ? nodo('strong', '', uno.texto) : new Text(uno.texto)));

/** Antes de un botón: si pasa al otro renglón queda parejo, y al copiar no se lleva nada. */
function espacio(): HTMLElement {
  const hueco = nodo('span', '', ' ');
  hueco.dataset.copia = '';
  return hueco;
}

const esSiguiente = (uno: Node): uno is HTMLElement =>
  uno instanceof HTMLElement && uno.matches('.parrafo-siguiente');

export function textoConCitas(
  texto: string | null | undefined,
  { plano = false, entero = plano, ...opciones }: OpcionesDeCitas = {},
  caja?: Element,
): Node[] {
  // Entero: ya partido por sus negritas, «**NIA 330** ¶18» no se sabría leer.
  const leido = entero ? texto : comoSeVe(texto ?? '');
  const { texto: marcado, citas } = porVerificar(leido, librosQueFaltan());
  if (citas.length === 0 && !entero) return textoDeTarjeta(marcado, opciones);

  const todo = nodo('span');
  if (plano) todo.append(...literales(marcado));
  else {
    const parrafos = renglonesConAlgo(marcado).flatMap(renglon => parrafosDe(renglon, citas));
    for (const [n, parrafo] of parrafos.entries()) {
      const suyos = entero ? literales(parrafo) : textoDeTarjeta(parrafo, opciones);
      todo.append(...(n === 0 ? suyos : [con(nodo('span', 'parrafo-siguiente'), ...suyos)]));
    }
  }

  /** Los párrafos que se ven: lo suelto del principio y cada uno de los que siguen. */
  const bloques: Node[][] = [[]];
  for (const hijo of todo.childNodes) {
    if (esSiguiente(hijo)) bloques.push([hijo]);
    else bloques.at(-1)!.push(hijo);
  }
  const dicen = bloques.map(suyos => suyos.map(uno => uno.textContent).join(''));
  const porBloque = bloques.map((): string[] => []);
  let desde = 0;
  for (const cita of citas) {
    const hallado = dicen.findIndex((dice, n) => n >= desde && dice.includes(cita));
    if (hallado >= 0) desde = hallado;
    porBloque[hallado < 0 ? bloques.length - 1 : hallado]!.push(...seAbren(cita));
  }
  for (const [n, normas] of porBloque.entries())
    for (const suyo of botonesDe(normas, caja)) {
      const suyos = [espacio(), suyo];
      const ultimo = bloques[n]!.at(-1);
      if (ultimo && esSiguiente(ultimo)) ultimo.append(...suyos);
      else {
        if (ultimo) (ultimo as ChildNode).after(...suyos);
        else todo.prepend(...suyos);
        bloques[n]!.push(...suyos);
      }
    }
  return [...todo.childNodes];
}

const pintores = new WeakMap<Element, () => void>();

/** Lo que se pinta según los libros que haya: se vuelve a pintar cuando cambian. */
export function segunLosLibros<E extends HTMLElement>(elemento: E, pintar: () => void): E {
  elemento.dataset.citas = '';
  pintores.set(elemento, pintar);
  pintar();
  return elemento;
}

/** Escribe ahí ese texto, con sus marcas y sus botones. */
export const conCitas = <E extends HTMLElement>(
  elemento: E,
  texto: string | null | undefined,
  opciones: OpcionesDeCitas = {},
): E =>
  segunLosLibros(elemento, () => {
    const literal = opciones.entero || opciones.plano;
    elemento.classList.toggle('tal-cual', Boolean(literal && sinTocar(texto ?? '')));
    elemento.replaceChildren(...textoConCitas(texto, opciones, elemento));
  });

let marcadas = '';

/** Cambiaron los libros, o se ve una auditoría de otra compu. */
export function remarcarCitas(): void {
  const faltan = JSON.stringify(librosQueFaltan());
  if (faltan === marcadas) return;
  marcadas = faltan;
  for (const elemento of document.querySelectorAll('[data-citas]')) {
    pintores.get(elemento)?.();
    subrayar(elemento as HTMLElement);
  }
}

/** Lo que dice un elemento, sin sus botones. */
export function sinBotones(elemento: Node): string {
  if (elemento instanceof Text) return elemento.data;
  if (elemento instanceof HTMLButtonElement) return '';
  if (elemento instanceof HTMLElement && elemento.dataset.copia !== undefined)
    return elemento.dataset.copia;
  return [...elemento.childNodes].map(sinBotones).join('');
}
