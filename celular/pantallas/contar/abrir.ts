// Contar a ciegas: se ve qué es y dónde está, nunca cuánto hay en libros.
import { $ } from '../../../app/cimientos/piezas/renderer/nodo.ts';
import type { Copia, Toma } from '../../copia/leer.ts';
import { mostrar } from '../../marco/pantallas.ts';
import { pintarAlmacen } from './almacen.ts';
import { pintarArqueo } from './arqueo.ts';

export function abrirToma(copia: Copia, toma: Toma): void {
  $('#contar-letrero')!.textContent =
    `${copia.empresa}, ${copia.ejercicio}. Sin señal, se guarda aquí y sale solo al volver.`;
  const pintar = toma.tipo === 'arqueo' ? pintarArqueo : pintarAlmacen;
  $('#contar-cuerpo')!.replaceChildren(...pintar(copia, toma));
  mostrar('contar', { titulo: toma.titulo });
}
