// Lo que repiten la sección, la hoja y las formas de un conteo.
import { type Pastilla, vaJunto } from '../../../cimientos/panel/comun/estados.ts';
import { miNombre } from '../../../cimientos/panel/renderer/en_esta.ts';
import { botonesJuntos, renglonTitulo } from '../../../cimientos/piezas/renderer/comunes.ts';
import {
  type Parte,
  parteHoja,
  plegarParte,
  resumenDeParte,
} from '../../../cimientos/piezas/renderer/hojas/partes.ts';
import {
  con,
  nodo,
  parrafoConEtiqueta,
  type Quiza,
} from '../../../cimientos/piezas/renderer/nodo.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { vivo } from '../../../cimientos/piezas/renderer/senales/vivo.ts';
import { quienConto } from '../comun/palabras.ts';
import type { Conto } from '../comun/registros.ts';

/** Con qué nombre queda lo que se cuenta. */
export const tomaQuien = (): string => miNombre() || 'quien usa esta compu';

export interface Fila {
  clase?: string;
  titulo: string;
  /** Una sola y corta va junto al título; si no, bajo lo demás. */
  pastillas?: readonly Pastilla[];
  partes: readonly Quiza<Node>[];
  botones?: readonly Quiza<Node>[];
  /** A todo lo ancho, abajo de todo. */
  debajo?: Node;
}

export function filaToma(una: Fila): HTMLElement {
  const { clase = '', titulo, pastillas: suyas = [], partes, botones = [], debajo } = una;
  const junto = vaJunto(suyas);
  const hay = botones.filter(Boolean);
  return con(
    nodo('div', `fila-lista ${clase}`.trim()),
    renglonTitulo(nodo('p', 'nombre-papel tal-cual', titulo), junto && pastillas(suyas)),
    con(
      nodo('div', 'toma-renglon'),
      con(
        nodo('div', 'toma-datos'),
        partes[0],
        !junto && suyas.length > 0 && pastillas(suyas),
        ...partes.slice(1),
      ),
      hay.length > 0 && botonesJuntos('bloque-botones', ...hay),
    ),
    debajo,
  );
}

/** «Dónde: Pasillo 3», o nada si no lo dice. */
export const dato = (etiqueta: string, valor: string | null): Quiza<Node> =>
  valor && parrafoConEtiqueta('nota-papel tal-cual', `${etiqueta}: ${valor}`);

export const detalle = (texto: string | null): Quiza<Node> =>
  texto && nodo('p', 'detalle tal-cual', texto);

/** Quién lo contó y cuánto hace, que avanza con la hoja abierta. */
export const vivoQuienConto = (
  conto: Conto | null,
  clase = 'detalle tal-cual',
  dice = (quien: string) => quien,
): Quiza<HTMLElement> =>
  conto?.quien && vivo('p', clase, () => dice(quienConto(conto, Date.now())!));

/** Cada cifra bajo su nombre. */
export const cifrasToma = (cifras: readonly (readonly [string, string])[]): HTMLElement =>
  con(
    nodo('dl', 'toma-cifras'),
    ...cifras.map(([nombre, valor]) =>
      con(nodo('div'), nodo('dt', '', nombre), nodo('dd', '', valor)),
    ),
  );

/** Los títulos de las partes que la persona abrió: siguen abiertas en cualquier lista. */
const partesAbiertas = new Set<string>();

export function parteToma(
  titulo: string,
  icono: string,
  ...partes: readonly Quiza<HTMLElement>[]
): Parte {
  const parte = parteHoja(titulo, icono, ...partes);
  if (partesAbiertas.has(titulo)) plegarParte(parte, true);
  parte.parteBoton.addEventListener('click', () => {
    if (parte.parteBoton.ariaExpanded === 'true') partesAbiertas.add(titulo);
    else partesAbiertas.delete(titulo);
  });
  return parte;
}

/** La misma, con lo que dice cerrada. */
export function parteConResumen(
  titulo: string,
  icono: string,
  resumen: readonly Pastilla[],
  ...partes: readonly Quiza<HTMLElement>[]
): Parte {
  const parte = parteToma(titulo, icono, ...partes);
  resumenDeParte(parte, resumen);
  return parte;
}
