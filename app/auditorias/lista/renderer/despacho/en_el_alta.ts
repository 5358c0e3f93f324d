// Lo del despacho en la pantalla del alta.

import { $ } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { enPantalla } from '../../../../cimientos/piezas/renderer/pantalla.ts';
import type { Trabajo } from '../../../../cimientos/puente/comun/tabla.ts';
import { varemo } from '../../../../cimientos/puente/renderer/puente.ts';
import { pintarCuentasOneDrive } from './cuentas.ts';
import { pintarDespachoAlta } from './lista.ts';

/** Lo que su equipo ya había decidido, en una frase; null si nada. */
export async function traerDecisiones(trabajo: Trabajo): Promise<string | null> {
  const { ok, texto } = await varemo.traerEquipo(trabajo);
  // Lo que sólo propuso el asistente también llega, y no se dice.
  return (ok && texto) || null;
}

const CADA = 60_000;
let reloj: ReturnType<typeof setInterval> | undefined;

/** El formulario se muestra: lo que va arriba de él. Mientras se llena, un colega puede dar de alta la misma empresa. */
export function alAbrirAlta(): void {
  void pintarDespachoAlta();
  void pintarCuentasOneDrive();
  clearInterval(reloj);
  reloj = setInterval(() => {
    if (enPantalla($('#vista-alta')!)) void pintarDespachoAlta(true);
    else clearInterval(reloj);
  }, CADA);
}
