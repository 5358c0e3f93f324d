// Qué tan al día está una copia y si la compu que la manda sigue prendida.
import { fechaCorta } from '../../../cimientos/texto/comun/fecha.ts';
import { horaDoce, laHora } from '../../../cimientos/texto/comun/hora.ts';
import type { CopyEntry, CopyListing } from './registros.ts';

const MINUTO = 60_000;
/** Avisa cada 3 minutos: con dos avisos perdidos todavía cuenta como prendida. */
const EN_LINEA_MS = 7 * MINUTO;

/** Los milisegundos de una hora de la nube; null si no se puede leer. */
const momento = (hora: unknown): number | null => {
  const ms = typeof hora === 'string' ? Date.parse(hora) : Number.NaN;
  return Number.isNaN(ms) ? null : ms;
};

/** «del 5 de noviembre a las 9:31 p. m.». */
const delDia = (fecha: Date, ahora: number): string =>
  `del ${fechaCorta(fecha, ahora)} a ${laHora(horaDoce(fecha))}`;

export function alDia(
  hora: string | null | undefined,
  ahora: number,
  { sinRed = false } = {},
): string {
  const cuando = momento(hora);
  if (cuando === null) return sinRed ? 'La nube no contesta' : 'Sin copia todavía';
  const fecha = delDia(new Date(cuando), ahora);
  if (sinRed) return `Al día ${fecha}: la nube no contesta`;
  const minutos = Math.max(0, Math.round((ahora - cuando) / MINUTO));
  if (minutos === 0) return 'Al día hace un momento';
  if (minutos < 60) return `Al día hace ${minutos} min`;
  return minutos < 1440 ? `Al día hace ${Math.round(minutos / 60)} h` : `Al día ${fecha}`;
}

/**
 * Hasta que se bajó la lista se cuenta con el reloj de la nube y después con el de esta compu: una que se
 * cierra deja de contar como prendida sin preguntarle a nadie.
 */
export function sigueEnLinea(
  { en_linea, visto }: CopyEntry,
  { ahora: enLaNube }: Pick<CopyListing, 'ahora'>,
  ahora: number,
  traida?: number,
): boolean {
  if (!en_linea) return false;
  const [alBajar, aviso] = [momento(enLaNube), momento(visto)];
  if (traida === undefined || alBajar === null || aviso === null) return true;
  return alBajar - aviso + (ahora - traida) <= EN_LINEA_MS;
}
