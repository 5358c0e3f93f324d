// Lo del despacho en la pantalla del alta.

import { varemo } from '../../../../cimientos/puente/renderer/puente.ts';
import { ponerVecinosDeLasCopias } from '../../../copias/renderer/vecinos.ts';
import { ponerVecinosDelAlta } from '../alta/vecinos.ts';
import { pintarCuentasOneDrive } from './cuentas.ts';
import { pintarDespachoAlta } from './lista.ts';
import { dejarUnion, pintarUnion, unirme } from './union.ts';

/** Lo que su equipo ya había decidido, en una frase; null si no había nada que traer. */
async function traerDecisiones(trabajo: string): Promise<string | null> {
  const { ok, de, traido, texto } = await varemo.traerEquipo(trabajo);
  return ok && (de.length > 0 || traido.length > 0) ? texto || 'Listo.' : null;
}

export function iniciarDespacho(): void {
  ponerVecinosDeLasCopias({ traerDecisiones });
  ponerVecinosDelAlta({
    alAbrir() {
      void pintarDespachoAlta();
      void pintarCuentasOneDrive();
    },
    pintarUnion,
    dejarUnion,
    unirme,
  });
}
