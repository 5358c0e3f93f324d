// Lo último que una compu avisó de su respaldo: se lee donde sólo ella lleva una auditoría, o la llevaba.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { fechaCorta } from '../../../cimientos/texto/comun/fecha.ts';

/** Después de «se regresa su respaldo». Avisa de todas las que lleva: si a alguna le falta, no dice a cuál. */
export function queSeSupo(dicho: unknown, ahora: number): string {
  const { estado, ultimo, aviso } = esRegistro(dicho) ? dicho : {};
  const cuando = fechaCorta(aviso, ahora);
  if (!estado || !cuando) return 'No se sabe si lo hay.';
  const deCuando = estado !== 'falta' && fechaCorta(ultimo, ahora);
  return deCuando
    ? `El último es del ${deCuando}, según avisó esa compu el ${cuando}.`
    : `Puede que no lo haya: el ${cuando} esa compu avisó que le faltaba alguno.`;
}
