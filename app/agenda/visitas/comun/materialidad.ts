// La materialidad que recomienda el asistente, mientras no se decida.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { dineroCompleto } from '../../../cimientos/texto/comun/dinero.ts';

export interface MaterialidadRecomendada {
  /** Las tres cifras en un renglón. */
  texto: string;
  /** En qué se basa. */
  base: string | null;
  cuando: string | null;
}

/** De los pendientes de la auditoría. Una ya decidida la quita, salvo que la recomendación sea posterior. */
export function materialidadPorDecidir(
  pendientes: unknown,
  ejercicio: string | null,
): MaterialidadRecomendada | null {
  const delAnio = (campo: string) => {
    const todas = esRegistro(pendientes) ? pendientes[campo] : null;
    const suya = esRegistro(todas) && ejercicio ? todas[ejercicio] : null;
    return esRegistro(suya) ? suya : null;
  };
  const recomendada = delAnio('materialidades_recomendadas');
  const decidida = delAnio('materialidades');
  if (!recomendada) return null;
  const [desde, fecha] = [decidida?.desde, recomendada.fecha];
  if (decidida && !(desde && fecha && String(desde) < String(fecha))) return null;
  const cifras = [recomendada.global, recomendada.ejecucion, recomendada.trivial];
  if (!cifras.every(una => typeof una === 'number')) return null;
  const [global, ejecucion, trivial] = cifras.map(dineroCompleto);
  return {
    texto: `Global ${global} · de ejecución ${ejecucion} · trivial ${trivial}`,
    base: typeof recomendada.base === 'string' ? recomendada.base : null,
    cuando: typeof fecha === 'string' ? fecha : null,
  };
}
