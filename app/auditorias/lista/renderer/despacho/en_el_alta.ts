// Lo del despacho en la pantalla del alta.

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

/** El formulario se muestra: lo que va arriba de él. */
export function alAbrirAlta(): void {
  void pintarDespachoAlta();
  void pintarCuentasOneDrive();
}
