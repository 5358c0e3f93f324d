// Lo que se le dice a la persona antes de preparar una auditoría: cuánto de su semana se lleva y cuánto
// puede usar Varemo sin tocar lo que es de ella.
import { porcentaje } from '../../../cimientos/preguntas/comun/costo.ts';
import type { LimitLeft } from '../../../cimientos/preguntas/comun/registros.ts';
import type { PrepGasto } from './medidas.ts';

export function prepLleva(medida: PrepGasto | null, queda: LimitLeft | null): string {
  const semana = queda?.semana ?? null;
  const puede = semana === null ? null : Math.max(0, Math.round(semana));
  if (!medida) {
    const mas =
      puede === null
        ? ''
        : ` Varemo puede usar ${puede} % más de tu semana (el último 10 % es para ti).`;
    return `Todavía no se mide cuánto gasta prepararla.${mas}`;
  }
  const lleva = `Preparar se lleva ${porcentaje(medida.pct)} de tu semana (lo medido en esta compu)`;
  if (semana === null) return `${lleva}.`;
  const noCabe =
    medida.pct > semana
      ? ': no cabe entero; se pausa sola antes de llegar a ese 10 % y sigue al renovarse'
      : '';
  return `${lleva}; Varemo puede usar ${puede} % más (el último 10 % es para ti)${noCabe}.`;
}
