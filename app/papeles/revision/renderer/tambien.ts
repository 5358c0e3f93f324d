// El papel que se revisa también lo hizo otra compu: se sabe antes de aprobarlo.
import { tambienLoHizoOtro } from '../../../cimientos/panel/comun/avance.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import type { PapelConEquipo } from '../../../equipo/entre_compus/comun/papeles.ts';
import { quienMasLoHizo } from '../../../equipo/entre_compus/renderer/papeles.ts';

const CON_LOS_DOS = 'Si apruebas éste, el legajo del equipo se queda con los dos.';
const ES_ESCOGERLO =
  'El equipo todavía no escoge con cuál se queda: si apruebas éste, cuenta éste.';

/** Aquí sólo se llega con uno ya aprobado, o viendo una copia, donde no se escoge. */
export function pintarTambien(papel: PapelConEquipo): void {
  const enLaCopia = (papel.tambien ?? []).map(({ quien, estado }) => ({ quien, estado }));
  const deOtras = quienMasLoHizo(papel).otros.map(({ deOtra: { quien }, estado }) => ({
    quien,
    estado,
  }));
  const otros = papel.tambien ? enLaCopia : deOtras.filter(uno => uno.estado === 'revisado');
  ponerOculto($('#aprobar-tambien')!, otros.length === 0);
  const quienes = otros.map(uno => tambienLoHizoOtro(uno.quien ?? 'otra compu', uno.estado));
  ponerTexto($('#aprobar-tambien-quien')!, quienes.join(' '));
  const yaHay = otros.some(({ estado }) => estado === 'revisado');
  ponerTexto($('#aprobar-tambien-texto')!, yaHay ? CON_LOS_DOS : ES_ESCOGERLO);
}
