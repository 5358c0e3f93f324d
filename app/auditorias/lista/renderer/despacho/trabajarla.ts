// «Trabajarla en mi compu»: de la copia de una auditoría, al alta ya empezada para unirse a ella.
import { confirmarCambio } from '../../../../asistente/chat/renderer/platica/cambiar_auditoria.ts';
import { despacho } from '../../../../cimientos/marco/renderer/despacho.ts';
import { vistaActual } from '../../../../cimientos/marco/renderer/vistas.ts';
import { $ } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { porQueNoEsta, seLePuedeUnir } from '../../comun/sin_compu.ts';
import { ponerMensaje } from '../alta/carpetas.ts';
import { alta } from '../alta/estado.ts';
import { abrirAltaCon } from '../alta/iniciar.ts';
import { filasDespacho, leerFilasDespacho, pintarListaDespacho } from './lista.ts';
import { unirme } from './union.ts';

const TODAVIA_NO =
  'Esa auditoría todavía no sale en la lista de tu despacho: búscala abajo, en “Las auditorías de tu despacho”, o espera a que su compu la nombre.';

/** `huella` es la de su empresa. */
export async function trabajarlaEnMiCompu(huella: string, ejercicio: string): Promise<void> {
  if (!(await confirmarCambio())) return;
  despacho?.salir();
  abrirAltaCon(ejercicio ? { ejercicio } : {});
  const esta = alta;
  await leerFilasDespacho(true);
  pintarListaDespacho();
  // Mientras llegaba, la persona se fue o empezó a escribir otra.
  if (vistaActual !== 'alta' || alta !== esta || alta.empresa) return;
  const una = filasDespacho.find(
    fila => fila.huella === huella && fila.ejercicio === ejercicio && !fila.mia,
  );
  if (una && (!una.sinCompu || seLePuedeUnir(una))) return unirme(una);
  ponerMensaje($('#alta-error-buscar')!, una ? porQueNoEsta(una) : TODAVIA_NO, true);
}
