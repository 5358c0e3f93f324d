// La hora de la nube: el reloj de un celular puede andar un día antes o después, y con él se dice qué tan al día está algo.
import { almacen } from '../../app/cimientos/piezas/renderer/almacen.ts';

const MINUTO = 60_000;
const LLAVE = 'varemo-celular-reloj';
/** La última que se supo: sin señal, lo que se cuenta también lleva su hora. */
let diferencia = Number(almacen.getItem(LLAVE)) || 0;

export const ahora = (): number => Date.now() + diferencia;
export const ahoraEnTexto = (): string => new Date(ahora()).toISOString();

/** `dicha`: la que trae cada respuesta, al segundo; lo que tarda en llegar no cuenta. */
export function ponerEnHora(dicha: string | null): void {
  const falta = Date.parse(dicha ?? '') - Date.now();
  if (Number.isNaN(falta)) return;
  diferencia = Math.abs(falta) > MINUTO ? falta : 0;
  almacen.setItem(LLAVE, String(diferencia));
}
