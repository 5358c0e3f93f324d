// Una lista que se pinta otra vez sin mover a quien la lee: cada renglón es el mismo mientras su dato
// diga lo mismo, y los demás se acomodan a su alrededor.
//
//   ponerFilas($('#filas')!, papeles, { clave: p => `${p.rubro}|${p.nombre}`, fila: filaDelPapel });
import { llavesDePlegados, reabrirPlegados } from './pliegues/plegados.ts';
import { esFila, relevar } from './teclado/lugar.ts';

export interface Como<T> {
  /** Lo que distingue a un renglón de los demás de la lista. */
  clave: (dato: T) => string;
  fila: (dato: T) => HTMLElement;
  /** De qué depende el renglón, además de su dato. */
  con?: unknown;
  /** Sólo llegan más: los que ya están son de los mismos datos, y no se vuelven a mirar. */
  sigueIgual?: boolean;
}

interface Pintada {
  firma: string;
  deQuien: string | undefined;
  fila: HTMLElement;
}

/** La auditoría que se ve: dos papeles iguales de dos clientes no son el mismo renglón. */
let deQuien: string | undefined;
export const filasDe = (trabajo: string | undefined): void => {
  deQuien = trabajo;
};

/** Quien escribe en un renglón sigue en él, y el botón que abre algo lo sigue diciendo: lo que cambió se pinta cuando acabe. */
const seEscribe = ({ fila }: { fila: Element }): boolean =>
  fila.querySelector('[data-escribe], [data-prepara-copia]') !== null;

const pintadas = new WeakMap<Element, Map<string, Pintada>>();

/** Si la persona escribe en el renglón de esa lista que tiene esa clave. */
export function seEscribeEn(caja: Element, clave: string): boolean {
  const suya = pintadas.get(caja)?.get(clave);
  return suya !== undefined && seEscribe(suya);
}

/** El renglón que se hizo en lugar de otro, con su misma clave. */
const renovadas = new WeakMap<Element, HTMLElement>();

/**
 * Lo mismo en el renglón de hoy: el suyo se pudo hacer otra vez mientras algo contestaba. Null si ya no está.
 *
 *   const hoy = deHoy(mensaje);
 */
export function deHoy(elemento: HTMLElement): HTMLElement | null {
  if (elemento.isConnected) return elemento;
  let vieja: Element | null = elemento;
  while (vieja && !renovadas.has(vieja)) vieja = vieja.parentElement;
  if (!vieja) return null;
  let fila = renovadas.get(vieja);
  while (fila && !fila.isConnected) fila = renovadas.get(fila);
  const iguales = (donde: Element) => [
    ...donde.getElementsByClassName(elemento.classList[0] ?? ''),
  ];
  const suyo = fila && iguales(fila)[iguales(vieja).indexOf(elemento)];
  return suyo instanceof HTMLElement ? suyo : null;
}

const NOMBRE = '.nombre-papel, .te-espera-cuanto, h3, h4, strong, b';
/** Muchos dicen lo mismo: «Revisar», «Abrir», «Administra la cuenta del despacho». */
const SIN_NOMBRE = ':is(button, input[type="checkbox"]):not([aria-label], [aria-describedby])';
let nombradas = 0;

/** Un nombre para el que todavía no se pinta. */
export const nombreNuevo = (): string => `nombre-de-fila-${++nombradas}`;

/** Quien oye la página en vez de verla sabe de qué es cada botón de ahí. */
export function nombrar(caja: HTMLElement, nombre: string): void {
  for (const uno of caja.querySelectorAll(SIN_NOMBRE)) uno.setAttribute('aria-describedby', nombre);
}

function presentar(fila: HTMLElement): HTMLElement {
  esFila(fila);
  const nombre = fila.querySelector(NOMBRE);
  if (!nombre) return fila;
  nombre.id ||= nombreNuevo();
  for (const uno of fila.querySelectorAll(SIN_NOMBRE))
    if (!uno.contains(nombre)) uno.setAttribute('aria-describedby', nombre.id);
  return fila;
}

/** Cambia de lugar sin que el elemento pierda el foco, donde el navegador sabe. */
const mover = (caja: Element, fila: HTMLElement, antesDe: Element | null) => {
  const conEstado = caja as Element & { moveBefore?: (fila: Node, antesDe: Node | null) => void };
  if (conEstado.moveBefore && fila.parentNode === caja) conEstado.moveBefore(fila, antesDe);
  else caja.insertBefore(fila, antesDe);
};

/** Contesta si algún renglón se hizo, se fue o cambió de lugar. */
export function ponerFilas<T>(
  caja: Element,
  datos: readonly T[],
  { clave, fila, con, sigueIgual }: Como<T>,
): boolean {
  const antes = pintadas.get(caja) ?? new Map<string, Pintada>();
  let ahora = new Map<string, Pintada>();
  const fuera = JSON.stringify([con, deQuien]);
  for (const dato of datos) {
    // Dos iguales se distinguen por su orden.
    let llave = clave(dato);
    while (ahora.has(llave)) llave += '·';
    if (sigueIgual && antes.has(llave)) {
      ahora.set(llave, antes.get(llave)!);
      continue;
    }
    const firma = JSON.stringify(dato) + fuera;
    const suya = antes.get(llave);
    const sigue = suya && (suya.firma === firma || (suya.deQuien === deQuien && seEscribe(suya)));
    ahora.set(llave, sigue ? suya : { firma, deQuien, fila: presentar(fila(dato)) });
  }
  if (seEscribe({ fila: caja })) ahora = dondeSeEscribe(antes, ahora);
  pintadas.set(caja, ahora);

  const filas = [...ahora.values()].map(una => una.fila);
  if (filas.length === caja.children.length && filas.every((una, i) => una === caja.children[i]))
    return false;
  dejarRelevos(antes, ahora);
  // Lo que la persona abrió en un renglón sigue abierto en el que se hizo en su lugar.
  const abiertos = [...ahora].flatMap(([llave, { fila: suya }]) => {
    const vieja = antes.get(llave);
    if (!vieja || vieja.fila === suya) return [];
    if (vieja.deQuien === deQuien) renovadas.set(vieja.fila, suya);
    return [[suya, llavesDePlegados(vieja.fila)] as const];
  });
  acomodar(caja, filas);
  for (const [suya, suyos] of abiertos) reabrirPlegados(suya, suyos);
  return true;
}

/**
 * Tampoco se va a otra parte de la lista el renglón en que se escribe: la vista se iría con él, y al acabar se quedaría allá. Sigue
 * entre los que tenía arriba y los que tenía abajo.
 */
function dondeSeEscribe(
  antes: Map<string, Pintada>,
  ahora: Map<string, Pintada>,
): Map<string, Pintada> {
  const era = new Map([...antes.keys()].map((llave, i) => [llave, i]));
  let orden = [...ahora];
  for (const [llave, i] of era) {
    const suya = ahora.get(llave);
    if (!suya || antes.get(llave) !== suya || !seEscribe(suya)) continue;
    const leToca = orden.findIndex(([otra]) => otra === llave);
    orden = orden.filter(([otra]) => otra !== llave);
    let [lugar, mejor, van] = [0, 0, 0];
    for (const [n, [otra]] of orden.entries()) {
      const estaba = era.get(otra);
      if (estaba !== undefined) van += estaba < i ? 1 : -1;
      // Si da lo mismo, lo más cerca de donde hoy le toca.
      if (van > mejor || (van === mejor && n < leToca)) [lugar, mejor] = [n + 1, van];
    }
    orden.splice(lugar, 0, [llave, suya]);
  }
  return new Map(orden);
}

/** A cada renglón que se va lo releva el que tomó su lugar, aunque sea de otra cosa; si ninguno, el que sigue o el de antes. */
function dejarRelevos(antes: Map<string, Pintada>, ahora: Map<string, Pintada>): void {
  const claves = [...antes.keys()];
  const deAhora = [...ahora.keys()];
  const lugar = new Map(deAhora.map((clave, i) => [clave, i]));
  const sigue = (clave: string) => lugar.has(clave);
  for (const [i, clave] of claves.entries()) {
    const { fila } = antes.get(clave)!;
    const despues = claves.slice(i + 1).find(sigue);
    const previa = claves.slice(0, i).findLast(sigue);
    const ahi = deAhora[previa === undefined ? 0 : lugar.get(previa)! + 1];
    const otra = ahi !== undefined && !antes.has(ahi) ? ahi : undefined;
    const quien = sigue(clave) ? clave : (otra ?? despues ?? previa);
    const relevo = quien === undefined ? undefined : ahora.get(quien)!.fila;
    if (!relevo || relevo === fila) continue;
    const seAtraso = despues !== undefined && lugar.get(despues)! < lugar.get(quien!)!;
    relevar(fila, relevo, seAtraso ? ahora.get(despues)!.fila : undefined);
  }
}

/**
 * Cada renglón nuevo toma el lugar de uno que se va: a media pintada la lista nunca está más corta. El que se va no se mueve
 * antes: el navegador deja quieto lo que se estaba viendo, y se llevaría la vista con él.
 */
export function acomodar(caja: Element, filas: readonly HTMLElement[]): void {
  const quedan = new Set<Element>(filas);
  let aqui = caja.firstElementChild;
  for (const una of filas) {
    const estaba = una.parentNode === caja;
    while (estaba && aqui && !quedan.has(aqui)) aqui = aqui.nextElementSibling;
    if (una === aqui) {
      aqui = aqui.nextElementSibling;
      continue;
    }
    const seVa = aqui && !quedan.has(aqui) ? aqui : null;
    if (seVa) {
      aqui = seVa.nextElementSibling;
      seVa.replaceWith(una);
    } else mover(caja, una, aqui);
  }
  for (const vieja of [...caja.children]) if (!quedan.has(vieja)) vieja.remove();
}
