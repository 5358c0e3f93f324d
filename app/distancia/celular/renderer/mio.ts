// Si la persona tiene un celular que entra, como se supo la última vez.
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { alLeerCuenta } from '../../../despacho/cuenta/renderer/hoja.ts';
import type { PhoneListView } from '../comun/lista.ts';

export let celularActivo = false;

export function seSupoDe({ mios }: Pick<PhoneListView, 'mios'>): void {
  celularActivo = mios.some(({ quitar }) => quitar);
}

export async function revisarCelular(): Promise<void> {
  const vista = await varemo.celulares().catch(() => null);
  // Sin respuesta vale lo último que se supo.
  if (vista && !vista.error) seSupoDe(vista);
}

/** Cada vez que se lee la cuenta: quien no ve las copias, o las tiene apagadas, no tiene qué ver en él. */
export function iniciarCelular(): void {
  alLeerCuenta(({ copia, veVistas }) => {
    if (veVistas && copia?.prendida) void revisarCelular();
  });
}
