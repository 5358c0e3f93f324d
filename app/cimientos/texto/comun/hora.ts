// La hora y el tiempo pasado se escriben de una sola forma en toda la aplicación.
import { diasEntre } from './fecha.ts';

const enDoce = (hora: number, minutos: number) =>
  `${hora % 12 || 12}:${String(minutos).padStart(2, '0')} ${hora < 12 ? 'a. m.' : 'p. m.'}`;

/** La hora local de una fecha: «9:31 p. m.». */
export const horaDoce = (fecha: Date): string => enDoce(fecha.getHours(), fecha.getMinutes());

/** El nombre que usan las pantallas. */
export const horaCorta = horaDoce;

/** Una hora guardada («20:30») en la forma que se lee; otra cosa queda como está. */
export function horaDeTexto(guardada: string): string {
  const [, hora, minutos] = /^([01]?\d|2[0-3]):([0-5]\d)$/.exec(guardada) ?? [];
  return hora && minutos ? enDoce(Number(hora), Number(minutos)) : guardada;
}

/** Una hora ya escrita con su artículo: «la 1:31 a. m.», «las 8:00 a. m.». */
export const laHora = (escrita: string): string =>
  `${/^1(?!\d)/.test(escrita) ? 'la' : 'las'} ${escrita}`;

/** Cuánto hace de un momento, en palabras; vacío si el momento no se puede leer. */
export function hace(momento: string | number | Date, ahora = Date.now()): string {
  const minutos = Math.max(0, Math.round((ahora - new Date(momento).getTime()) / 60_000));
  if (Number.isNaN(minutos)) return '';
  if (minutos < 1) return 'hace un momento';
  if (minutos >= 1440) {
    const dias = diasEntre(new Date(momento), new Date(ahora));
    return dias <= 1 ? 'ayer' : `hace ${dias} días`;
  }
  if (minutos < 60) return `hace ${minutos} min`;
  return `hace ${Math.floor(minutos / 60)} h ${minutos % 60} min`;
}
