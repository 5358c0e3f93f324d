// Copias ya descifradas, para las pruebas.
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';

/** Una, con lo que se le ponga. */
export function copia(
  archivos: Record<string, unknown>,
  { hora = '2026-11-06T17:57:00.000Z', carpeta = carpetaPasajera() } = {},
): string {
  const todos = {
    'VISTA.json': { solo_ver: true, empresa: 'Gamma', ejercicio: 2026, hora },
    ...archivos,
  };
  for (const [nombre, dicho] of Object.entries(todos)) {
    mkdirSync(dirname(join(carpeta, nombre)), { recursive: true });
    writeFileSync(join(carpeta, nombre), typeof dicho === 'string' ? dicho : JSON.stringify(dicho));
  }
  return carpeta;
}
export const avance = (papeles: object[], rubros: object[] = [], legajo = {}) => ({
  ejercicios: { 2026: { rubros, papeles, legajo } },
});
