// Los archivos de la carpeta del equipo que el filtro detuvo hace una semana o más y nadie ha decidido.

import type { Espera } from '../../../agenda/teespera/comun/teespera.ts';
import type { Detenido, MensajeAlEquipo } from './panel.ts';

const PLATICAN =
  'los detuvo de la carpeta del equipo hace una semana o más y nadie los ha decidido';

const enMinuscula = (dicho: string) => dicho.charAt(0).toLowerCase() + dicho.slice(1);

/** De quién son, si los detuvo otra compu. */
export const deCualCompu = (mensaje: MensajeAlEquipo | null | undefined): string | null =>
  (mensaje?.detenidosDe ?? mensaje?.deOtra)?.compuDe ?? null;

export const detenidosDelFiltro = (
  mensaje: MensajeAlEquipo | null | undefined,
): (Espera & { clave: 'detenidos' }) | null => {
  const { length: n, 0: primero } = mensaje?.detenidos ?? [];
  if (!primero) return null;
  const varios = n > 1;
  return {
    clave: 'detenidos',
    tono: 'warn',
    titulo: varios ? 'Archivos del equipo detenidos' : 'Archivo del equipo detenido',
    n,
    detalle: varios
      ? `El filtro de archivos los detuvo y nadie los ha decidido; el primero, desde el ${primero.desde}. Mientras, no llegan a los papeles.`
      : `El filtro de archivos lo detuvo el ${primero.desde} y nadie lo ha decidido: mientras, no llega a los papeles.`,
    boton: varios ? 'Verlos' : 'Verlo',
  };
};

/** De dónde es, por qué se detuvo y desde cuándo. */
export function origenDe({ carpeta, motivo, desde, alEquipo }: Detenido): string {
  const partes = [
    carpeta && `De “${carpeta}”`,
    `${motivo ?? 'Detenido'}, desde el ${desde}`,
    alEquipo && 'va en lo que se le pide al equipo',
  ];
  return `${partes.filter(Boolean).join(' · ')}.`;
}

/** Lo que lleva al chat la hoja: los archivos, para que el asistente ayude a decidirlos. */
export function paraPlaticar(detenidos: readonly Detenido[], compuDe: string | null): string {
  const suyos = detenidos.map(({ archivo, carpeta, motivo, desde }) => {
    const de = carpeta ? ` (de “${carpeta}”)` : '';
    return `${archivo}${de}, ${enMinuscula(motivo ?? 'detenido')} desde el ${desde}`;
  });
  const filtro = compuDe ? `el filtro de archivos de ${compuDe}` : 'el filtro de archivos';
  return `${filtro} ${PLATICAN}: ${suyos.join('; ')}`;
}
