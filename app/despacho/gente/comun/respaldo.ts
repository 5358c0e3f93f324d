// Lo último que la nube supo del respaldo de una compu: se dice antes de quitarle el acceso a la única que lleva una auditoría.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { fechaCorta } from '../../../cimientos/texto/comun/fecha.ts';

/** Después de «para seguirla en otra, se regresa su respaldo». */
export function queSeSupo(dicho: unknown, ahora: number): string {
  const { estado, ultimo, aviso } = esRegistro(dicho) ? dicho : {};
  const cuando = fechaCorta(aviso, ahora);
  if (!estado || !cuando) return 'No se sabe si lo tiene: esa compu todavía no lo avisa.';
  const deCuando = fechaCorta(ultimo, ahora);
  return deCuando
    ? `El último es del ${deCuando}, según avisó esa compu el ${cuando}.`
    : `Todavía no lo tiene, según avisó esa compu el ${cuando}.`;
}
