// Qué es cada fecha de una auditoría, cuándo cae y cómo se dice. Se cuentan días del calendario de quien la lee.
import type { Tono } from '../../../cimientos/panel/comun/estados.ts';
import { conMayuscula, diasHasta, fechaLarga, iso } from '../../../cimientos/texto/comun/fecha.ts';
import type { GrupoConFecha } from './registros.ts';

/** Hoy y los seis días que siguen. */
export const SEMANA = 7;

/** En el orden en que salen las de un mismo día. */
export const CLAVES: readonly string[] = [
  'visita_preliminar',
  'visita_final',
  'carta',
  'informe',
  'asamblea',
  'dictamen',
  'legajo',
  'visitas',
];

export const QUE: Readonly<Record<string, string>> = {
  visita_preliminar: 'La visita preliminar',
  visita_final: 'La visita final',
  carta: 'La carta de encargo firmada',
  informe: 'El informe',
  asamblea: 'Los estados financieros, para la asamblea',
  dictamen: 'El dictamen fiscal',
  legajo: 'Cerrar el legajo',
};

/** Lo que le falta a una auditoría que no la tiene. */
export const FALTA: Readonly<Record<string, string>> = {
  visita_preliminar: 'la fecha de la visita preliminar',
  visita_final: 'la fecha de la visita final',
  informe: 'la fecha comprometida del informe',
  asamblea: 'la fecha de la asamblea',
  dictamen: 'la fecha del dictamen',
  visitas: 'decidir las visitas',
};

export function grupoDe(fecha: unknown, hoy: Date): GrupoConFecha | null {
  const dias = diasHasta(fecha, hoy);
  if (dias === null) return null;
  if (dias < 0) return 'vencidas';
  if (dias < SEMANA) return 'semana';
  return String(fecha).slice(0, 7) === iso(hoy).slice(0, 7) ? 'mes' : 'despues';
}

export interface Cuando {
  texto: string;
  tono: Tono;
  largo?: string;
}

/** «Viernes 2», en su color, y «el viernes 2 de abril». */
export function cuando(fecha: unknown, hoy: Date): Cuando {
  const [dias, grupo] = [diasHasta(fecha, hoy), grupoDe(fecha, hoy)];
  if (dias === null || !grupo) return { texto: '', tono: '' };
  const largo = fechaLarga(fecha, hoy);
  const [semana, dia, ...resto] = largo.split(' ');

  if (grupo === 'vencidas') {
    const texto = dias === -1 ? 'Venció ayer' : `Venció hace ${-dias} días`;
    return { texto, tono: 'rojo', largo: `venció el ${largo}` };
  }
  if (dias === 0) return { texto: 'Hoy', tono: 'warn', largo: 'hoy' };
  if (dias === 1) return { texto: 'Mañana', tono: 'warn', largo: `mañana, ${largo}` };
  if (grupo === 'despues')
    return { texto: [dia, ...resto].join(' '), tono: '', largo: `el ${largo}` };
  const tono = grupo === 'semana' ? 'warn' : 'azul';
  return { texto: `${conMayuscula(semana!)} ${dia}`, tono, largo: `el ${largo}` };
}
