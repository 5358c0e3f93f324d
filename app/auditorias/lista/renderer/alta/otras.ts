// Lo que se ofrece con una auditoría que ya existe: abrirla, o seguir con la misma empresa en otro año.

import { confirmarCambio } from '../../../../asistente/chat/renderer/platica/cambiar_auditoria.ts';
import { pasarA } from '../../../../asistente/chat/renderer/platica/restaurar.ts';
import { entrarALaAuditoria } from '../../../../cimientos/marco/renderer/despacho.ts';
import type { FirmAuditRow } from '../../../../cimientos/nucleo/comun/alta.ts';
import { comparar } from '../../../../cimientos/nucleo/comun/nombres.ts';
import { $ } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { comoDesplazar } from '../../../../cimientos/piezas/renderer/pantalla.ts';
import { carpetaDe, comoTrabajo } from '../../../../cimientos/puente/comun/trabajo.ts';
import { varemo } from '../../../../cimientos/puente/renderer/puente.ts';
import { buscarAuditoria } from '../cambio.ts';
import { pintarCampos } from './campos.ts';
import { alta, contestada, olvidarAlta, ponerAlta, susCarpetas } from './estado.ts';
import { vecinosDelAlta } from './vecinos.ts';

/** Si es la que se escribía, ya no hay nada que dar de alta. */
const eraEsa = (nombre: string, ejercicio: string | null, escrita = alta): boolean =>
  ejercicio === escrita.ejercicio && comparar(nombre, escrita.empresa) !== null;

/** Abre una de esta compu; contesta por qué no se pudo, o null. */
export async function abrirDeLaLista(una: FirmAuditRow): Promise<string | null> {
  // Con su año: la auditoría puede llevar otros.
  const trabajo = una.trabajo && comoTrabajo(una.trabajo, una.ejercicio);
  if (!trabajo || !(await confirmarCambio(trabajo))) return null;
  const { ok, error } = await varemo.cambiarAuditoria(trabajo);
  // Sin error, mientras abría se escogió otra.
  if (!ok) return error ?? null;
  if (eraEsa(una.nombre, una.ejercicio)) olvidarAlta();
  pasarA(trabajo);
  entrarALaAuditoria();
  return null;
}

/** Abre una que ya se había dado de alta, aunque esta compu no la tenga en su lista. */
export async function buscarEnLaCompu(): Promise<void> {
  // Si cambió de lugar, al abrirla el alta ya es la suya.
  const escrita = alta;
  if (!(await buscarAuditoria(null, $('#alta-error-buscar')!))) return;
  const { actual, auditorias } = await varemo.auditorias();
  const deLaAbierta = auditorias.filter(
    ({ trabajo }) => actual && carpetaDe(trabajo) === carpetaDe(actual),
  );
  if (deLaAbierta.some(una => eraEsa(una.empresa, una.ejercicio, escrita))) olvidarAlta();
}

/**
 * La misma empresa, con su nombre exacto, en otro año. `conSusCarpetas`: las que ya se escogieron eran
 * para ella.
 */
export function seguirCon(
  una: FirmAuditRow,
  ejercicio: string,
  { conSusCarpetas = false } = {},
): void {
  const { nombre, identidad, trabajo } = una;
  const suyas = conSusCarpetas && susCarpetas();
  vecinosDelAlta.dejarUnion?.();
  ponerAlta({
    ...suyas,
    empresa: nombre,
    identidad: identidad && identidad !== nombre ? identidad : null,
    ejercicio,
    fija: trabajo ? { trabajo, empresa: nombre } : null,
  });
  contestada(una);
  pintarCampos();
  // En una pantalla chica, lo que se acaba de llenar queda abajo de la lista.
  $('#alta-empresa')!.focus({ preventScroll: true });
  $('.alta-nombre')!.scrollIntoView({ block: 'start', behavior: comoDesplazar() });
}
