// La cabeza de un bloque de pasos: cuántos van y cuánto lleva trabajando.

export interface BloqueDePasos {
  pasos: number;
  /** El asistente sigue en él. */
  vivo: boolean;
  /** Cuándo empezó el turno. */
  desde: number | null;
}

export const minutosDe = (desde: number | null, ahora = Date.now()): number =>
  desde === null ? 0 : Math.max(0, Math.floor((ahora - desde) / 60_000));

export function cabezaPasos({ pasos, vivo, desde }: BloqueDePasos, ahora = Date.now()): string {
  const cuantos = pasos === 1 ? '1 paso' : `${pasos} pasos`;
  if (!vivo) return cuantos;
  const minutos = minutosDe(desde, ahora);
  return minutos < 1
    ? `Trabajando · ${cuantos}`
    : `Trabajando · lleva ${minutos} min · puedes dejarlo trabajando`;
}
