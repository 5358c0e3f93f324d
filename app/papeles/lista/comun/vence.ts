// Cuándo vence algo («2026-10-16»), en palabras y con su color.
import type { Pastilla, Tono } from '../../../cimientos/panel/comun/estados.ts';
import { deIso, fechaCorta } from '../../../cimientos/texto/comun/fecha.ts';

const UN_DIA = 24 * 60 * 60_000;

/** El último instante de ese día en esta compu; null si no es una fecha. */
export function finDelDia(fecha: string): number | null {
  const dia = deIso(fecha.slice(0, 10));
  return dia?.setHours(23, 59, 59, 0) ?? null;
}

export function tonoVence(fecha: string, ahora = Date.now()): Tono {
  const fin = finDelDia(fecha);
  if (fin === null) return '';
  if (fin < ahora) return 'rojo';
  return fin - ahora <= 7 * UN_DIA ? 'warn' : '';
}

/** «Vence el 16 de octubre», o «Venció…» en rojo. */
export function pastillaVence(fecha: string, ahora = Date.now()): Pastilla {
  const tono = tonoVence(fecha, ahora);
  return {
    tono,
    texto: `${tono === 'rojo' ? 'Venció' : 'Vence'} el ${fechaCorta(fecha, ahora) || fecha}`,
  };
}
