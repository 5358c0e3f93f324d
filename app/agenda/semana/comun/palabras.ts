// Cómo se dicen las fechas y las cuentas de la semana.
import type { Tono } from '../../../cimientos/panel/comun/estados.ts';
import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';
import {
  conMayuscula,
  DIAS,
  deIso,
  diasHasta,
  fechaLarga,
  MESES,
} from '../../../cimientos/texto/comun/fecha.ts';

/** Hoy y los seis días que siguen. */
export const SEMANA = 7;

export const contadas = (n: number, una: string, varias: string): string =>
  `${n} ${n === 1 ? una : varias}`;

interface Cuando {
  dias: number | null;
  texto: string;
  corto: string;
  tono: Tono;
}

export function cuando(fecha: string | null | undefined, hoy: Date): Cuando {
  const dias = diasHasta(fecha, hoy);
  if (dias === null) return { dias, texto: '', corto: '', tono: '' };
  const larga = fechaLarga(fecha, hoy);
  if (dias < 0) {
    const corto = dias === -1 ? 'Venció ayer' : `Venció hace ${-dias} días`;
    return { dias, texto: `venció el ${larga}`, corto, tono: 'rojo' };
  }
  if (dias === 0) return { dias, texto: 'vence hoy', corto: 'Hoy', tono: 'warn' };
  if (dias === 1) return { dias, texto: `vence mañana, ${larga}`, corto: 'Mañana', tono: 'warn' };
  const suya = deIso(fecha!.slice(0, 10))!;
  const corto = `${conMayuscula(DIAS[suya.getDay()]!)} ${suya.getDate()}`;
  return { dias, texto: `vence el ${larga}`, corto, tono: 'warn' };
}

/** «del 9 al 15 de noviembre». */
export function rango(hoy: Date): string {
  const fin = new Date(hoy.getFullYear(), hoy.getMonth(), hoy.getDate() + SEMANA - 1, 12);
  const mes = (fecha: Date) => ` de ${MESES[fecha.getMonth()]}`;
  const anio = (fecha: Date) =>
    hoy.getFullYear() === fin.getFullYear() ? '' : ` de ${fecha.getFullYear()}`;
  const desde = hoy.getMonth() === fin.getMonth() ? '' : `${mes(hoy)}${anio(hoy)}`;
  return `del ${hoy.getDate()}${desde} al ${fin.getDate()}${mes(fin)}${anio(fin)}`;
}

/** Los nombres que vienen y cuántos más son. */
export function nombrados(nombres: readonly string[], cuantos: number): string {
  const faltan = cuantos - nombres.length;
  if (nombres.length === 0) return '';
  return faltan > 0 ? `${nombres.join(', ')} y ${faltan} más` : enumerar(nombres);
}
