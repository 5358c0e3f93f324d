// Contar a ciegas: se ve qué es y dónde está, nunca cuánto hay en libros.
import { $ } from '../../../app/cimientos/piezas/renderer/nodo.ts';
import type { Copia, Toma } from '../../copia/leer.ts';
import { retomar } from '../../marco/borradores.ts';
import { mostrar } from '../../marco/pantallas.ts';
import { elOrigen, memoria } from '../memoria.ts';
import { pintarAlmacen } from './almacen.ts';
import { pintarArqueo } from './arqueo.ts';
import { claveDe } from './forma.ts';

export async function abrirToma(copia: Copia, toma: Toma): Promise<void> {
  const origen = elOrigen();
  const ya = await origen.yaContado(toma.id);
  // Mientras, se cerró.
  if (memoria.origen !== origen) return;
  memoria.contado[toma.id] = ya;
  for (const [cual, valores] of Object.entries(ya.escrito ?? {}))
    retomar(claveDe(toma, cual), valores);
  $('#contar-letrero')!.textContent =
    `${copia.empresa}, ${copia.ejercicio}. Sin señal, se guarda aquí y sale solo al volver.`;
  const pintar = toma.tipo === 'arqueo' ? pintarArqueo : pintarAlmacen;
  $('#contar-cuerpo')!.replaceChildren(...pintar(copia, toma, ya));
  mostrar('contar', { titulo: toma.titulo });
}
