// Al alta ya empezada: para unirse a una auditoría desde su copia, o para seguir con el año que va después de uno cerrado.
import { confirmarCambio } from '../../../../asistente/chat/renderer/platica/cambiar_auditoria.ts';
import { despacho } from '../../../../cimientos/marco/renderer/despacho.ts';
import { vistaActual } from '../../../../cimientos/marco/renderer/vistas.ts';
import type { FirmAuditRow } from '../../../../cimientos/nucleo/comun/alta.ts';
import { $ } from '../../../../cimientos/piezas/renderer/nodo.ts';
import type { Trabajo } from '../../../../cimientos/puente/comun/tabla.ts';
import { carpetaDe, partesDe } from '../../../../cimientos/puente/comun/trabajo.ts';
import { porQueNoEsta, seLePuedeUnir } from '../../comun/sin_compu.ts';
import { ponerMensaje } from '../alta/carpetas.ts';
import { alta } from '../alta/estado.ts';
import { abrirAltaCon } from '../alta/iniciar.ts';
import { seguirCon } from '../alta/otras.ts';
import { ultimaLista } from '../lista.ts';
import { filasDespacho, leerFilasDespacho, pintarListaDespacho } from './lista.ts';
import { unirme } from './union.ts';

const TODAVIA_NO =
  'Esa auditoría todavía no sale en la lista de tu despacho: búscala abajo, en “Las auditorías de tu despacho”, o espera a que su compu la nombre.';

/** Abre el alta y contesta esa fila de su lista; null si mientras llegaba la persona se fue o empezó a escribir otra. */
async function enElAlta(
  ejercicio: string,
  es: (fila: FirmAuditRow) => boolean,
): Promise<{ una: FirmAuditRow | undefined } | null> {
  if (!(await confirmarCambio())) return null;
  despacho?.salir();
  abrirAltaCon(ejercicio ? { ejercicio } : {});
  const esta = alta;
  await leerFilasDespacho(true);
  pintarListaDespacho();
  if (vistaActual !== 'alta' || alta !== esta || alta.empresa) return null;
  return { una: filasDespacho.find(es) };
}

/** `huella` es la de su empresa. */
export async function trabajarlaEnMiCompu(huella: string, ejercicio: string): Promise<void> {
  const hay = await enElAlta(
    ejercicio,
    fila => fila.huella === huella && fila.ejercicio === ejercicio && !fila.mia,
  );
  if (!hay) return;
  const { una } = hay;
  if (una && (!una.sinCompu || seLePuedeUnir(una))) return unirme(una);
  ponerMensaje($('#alta-error-buscar')!, una ? porQueNoEsta(una) : TODAVIA_NO, true);
}

/** El año que sigue de una de esta compu, si ya empezó y aquí no está. Sin la lista todavía no se sabe. */
export function anoQueSigue(trabajo: Trabajo, ejercicio: string): string | null {
  const sigue = String(Number(ejercicio) + 1);
  const suyas = ultimaLista.auditorias.filter(una => carpetaDe(una.trabajo) === carpetaDe(trabajo));
  const yaEsta = suyas.length === 0 || suyas.some(una => una.ejercicio === sigue);
  return yaEsta || Number(sigue) > new Date().getFullYear() ? null : sigue;
}

/** Si ya lo lleva otra compu, su fila de la lista ofrece unirse. */
export async function seguirConSuAno(trabajo: Trabajo, ejercicio: string): Promise<void> {
  const hay = await enElAlta(
    ejercicio,
    fila =>
      fila.seguir === ejercicio && partesDe(fila.trabajo ?? '').carpeta === carpetaDe(trabajo),
  );
  if (hay?.una) seguirCon(hay.una, ejercicio);
}
