// Con qué se arman los bloques de «La calidad del despacho».
import type { Pill } from '../../../cimientos/piezas/comun/pastilla.ts';
import { renglonTitulo } from '../../../cimientos/piezas/renderer/comunes.ts';
import {
  boton as botonDe,
  con,
  negritas,
  nodo,
  type Quiza,
  talCual,
} from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona, ponerLista } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { abiertos, seQueda } from './marco.ts';

/**
 * Builds the elements the blocks share and leaves on them the marks marco.ts searches for:
 * data-bloque, data-id, data-prioridad and the classes of rows and button strips. Renaming one
 * here without changing it there breaks finding a row, returning an open box to its place or
 * choosing the main button. Sections get a tabIndex of -1 so that pintar can focus them from code
 * without adding a tab stop. Several pieces give an empty value when they have nothing to show,
 * and callers pass it on as it is.
 */
export function bloque(
  clave: string,
  titulo: string,
  nota: string,
  ...contenido: readonly Quiza<Node>[]
): HTMLElement {
  const seccion = nodo('section', 'calidad-bloque');
  seccion.dataset.bloque = clave;
  seccion.tabIndex = -1;
  seccion.ariaLabel = titulo;
  return con(seccion, nodo('h4', '', titulo), nodo('p', 'detalle', nota), ...contenido);
}

/**
 * With no pill to show it gives false, so no empty strip is left in the row; among real ones, the
 * empty places become null.
 */
export const chips = (...lista: readonly Quiza<Pill>[]): Quiza<HTMLElement> =>
  lista.some(Boolean) && pastillas(lista.map(uno => uno || null));

export function fila(
  id: string,
  titulo: string,
  suyos: readonly Quiza<Pill>[],
  ...lineas: readonly Quiza<Node>[]
): HTMLElement {
  const renglon = nodo('div', 'fila-lista calidad-fila');
  // renglonDe finds the row by this id, and conservarCajas uses it to put an open box back after
  // painting.
  renglon.dataset.id = id;
  const nombre = nodo('strong', 'tal-cual', titulo);
  return con(renglon, renglonTitulo(nombre, chips(...suyos)), ...lineas);
}

export const lista = (filas: readonly HTMLElement[]): HTMLElement =>
  con(nodo('div', 'filas'), ...filas);

/** Primero lo que espera algo, como viene; de lo que ya acabó, lo más reciente. */
export const loAbiertoPrimero = <T>(datos: readonly T[], acabo: (uno: T) => unknown): T[] => [
  ...datos.filter(uno => !acabo(uno)),
  ...datos.filter(acabo).toReversed(),
];

/** Una lista larga enseña sus primeros renglones, y el que se acaba de cambiar. */
export function listaCorta<T extends { id: string }>(
  clave: string,
  datos: readonly T[],
  filaDe: (uno: T) => HTMLElement,
): HTMLElement {
  const caja = nodo('div', 'filas');
  const como = {
    clave: ({ id }: T) => id,
    fila: filaDe,
    // Besides the row just changed, this keeps the one with an open box in sight: if it were
    // folded away with the rest, the box could lose its place on repainting.
    siempre: ({ id }: T) => seQueda(id),
  };
  ponerLista(caja, datos, como, `calidad-${clave}`);
  return caja;
}

export const detalle = (texto: string): Quiza<HTMLElement> => texto && nodo('p', 'detalle', texto);

export const etiquetado = (etiqueta: string, texto: string): HTMLElement =>
  con(nodo('p', 'nota'), negritas(`${etiqueta}:`), ' ', talCual(texto));

export function plegado(
  clave: string,
  resumen: string,
  contenido: readonly Quiza<Node | string>[],
  alPrincipio = false,
): HTMLDetailsElement {
  const pliegue = comoFunciona(contenido, resumen);
  pliegue.classList.add('calidad-plegado');
  // What the person did wins over the initial state: a stored false stays closed even with
  // alPrincipio true, which is why this is ?? and not ||.
  pliegue.open = abiertos.get(clave) ?? alPrincipio;
  // Also fires when code opens the fold, as verLoQueFalta does, so that is remembered too.
  pliegue.addEventListener('toggle', () => abiertos.set(clave, pliegue.open));
  return pliegue;
}

/** Los que llevan prioridad compiten por ser el principal de la parte; gana la más baja. */
export function boton(texto: string, alPicar: () => unknown, prioridad = 0): HTMLButtonElement {
  const suyo = botonDe('boton-vidrio', texto, alPicar);
  // With 0 the mark is not set and elegirPrincipal ignores the button, which keeps its plain look.
  // Between a 2 and a 3, the 2 gets the accent.
  if (prioridad) suyo.dataset.prioridad = String(prioridad);
  return suyo;
}

/**
 * Without any button it gives false and the row has no .botones-tarjeta, so code looking for that
 * strip must allow for its absence.
 */
export const botones = (...suyos: readonly Quiza<HTMLElement>[]): Quiza<HTMLElement> =>
  suyos.some(Boolean) && con(nodo('div', 'botones-tarjeta'), ...suyos);
