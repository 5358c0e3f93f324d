// Todos los renglones de «Ahora», cuando son más de los que caben en su tarjeta.

import { ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { type Hoja, hojaDe } from '../../../cimientos/piezas/renderer/hojas/hoja.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import type { RenglonDeAhora } from '../comun/renglones.ts';
import { ponerRenglones } from './renglon.ts';

let hoja: Hoja;

/** Si está abierta, la pone al día; sin nada que enseñar, se cierra sola. */
export function pintarHojaAhora(filas: readonly RenglonDeAhora[]): void {
  if (filas.length === 0) hoja.cerrar();
  if (hoja.fondo.hidden) return;
  ponerTexto($('#ahora-sub')!, `Ahora · ${filas.length === 1 ? 'uno' : filas.length}`);
  ponerRenglones($('#ahora-todos')!, filas, { clave: 'hoja:', alIrAlChat: hoja.cerrar });
}

export const abrirHojaAhora = (): void => hoja.abrir();

export function iniciarHojaAhora(): void {
  hoja = hojaDe('ahora-hoja', 'ahora');
}
