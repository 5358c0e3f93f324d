// Lo que el SAT suplente tiene de la auditoría de ejemplo. Sale de sus libros, que son del plugin.
import { execFileSync } from 'node:child_process';
import { join } from 'node:path';
import { RAIZ } from '../../app/cimientos/nucleo/principal/lugares.ts';
import { buscarPython } from '../../app/cimientos/programas/principal/paquetes.mjs';
import type { DatosDelSat } from './datos.ts';

export function delEjemplo(): DatosDelSat & { rfc: string } {
  const { completo, primero } = buscarPython(process.env.PATH ?? '');
  const python = process.env.VAREMO_PYTHON || completo || primero;
  if (!python) throw new Error('Falta Python en esta compu.');
  const guion = join(RAIZ, 'suplentes', 'sat', 'ejemplo.py');
  return JSON.parse(execFileSync(python, ['-B', guion, RAIZ], { encoding: 'utf8' }));
}
