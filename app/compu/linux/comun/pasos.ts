// Los siete pasos con que una compu con Windows queda lista para trabajar dentro de Linux.
import type { AvanceLinux } from './puente.ts';

export const PASOS_LINUX: readonly { titulo: string; detalle: string }[] = [
  {
    titulo: 'Activar Linux en Windows',
    detalle: 'WSL, lo oficial de Microsoft para correr Linux.',
  },
  {
    titulo: 'Bajar Ubuntu',
    detalle: 'El Linux donde trabaja Varemo, de Microsoft y Canonical.',
  },
  {
    titulo: 'Tu cuenta de Linux',
    detalle: 'Una cuenta para ti, con el nombre de tu cuenta de Windows.',
  },
  {
    titulo: 'Los programas de los papeles',
    detalle: 'LibreOffice, el lector de PDF y el que lee el texto de las imágenes.',
  },
  { titulo: 'Python y sus paquetes', detalle: 'Para los programas de Varemo.' },
  { titulo: 'Claude Code', detalle: 'El asistente, con el instalador oficial de Anthropic.' },
  { titulo: 'La revisión', detalle: 'Que todo esté y responda.' },
];

/** El título de un paso dentro de una frase: los nombres de programas conservan su mayúscula. */
export function enFrase(paso: number): string {
  const titulo = PASOS_LINUX[paso - 1]?.titulo ?? '';
  return /^(?:Claude|Python)/.test(titulo)
    ? titulo
    : titulo.charAt(0).toLowerCase() + titulo.slice(1);
}

export const avance = (paso: number, permiso = false): AvanceLinux => ({
  paso,
  texto: `Paso ${paso} de ${PASOS_LINUX.length}: ${enFrase(paso)}`,
  permiso,
});
