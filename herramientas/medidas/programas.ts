// Lo que tarda en contestar un programa del plugin en una auditoría grande.
import { spawnSync } from 'node:child_process';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { RAIZ } from '../../app/cimientos/nucleo/principal/lugares.ts';
import { leerSistema } from '../../app/cimientos/nucleo/principal/sistema.ts';
import { elegirInterprete } from '../../app/cimientos/programas/principal/interprete.ts';
import type { Medida } from '../medida.ts';

/**
 * Writes a large audit to a temporary folder and times the plugin's Python programs against it,
 * each run in a new process. Every measure repeats its command VECES times and keeps the fastest.
 * Python's own start is included in the times, so a run that does nothing is measured first and
 * shown in the names for comparison. Reading goes before writing, so the reads find the audit as
 * it was built.
 */
const PAPELES = 400;
const CORRIDAS = 3000;
const LIMITE = 150;
/** Cuenta la mejor: lo que tarda de más una vez es de la compu. */
const VECES = 10;

/**
 * Fixed width, so sorting by name is sorting by number: 42 gives 20261009-000042.
 */
const corrida = (n: number) => `20261009-${String(n).padStart(6, '0')}`;

function armarAuditoria(): string {
  const trabajo = carpetaPasajera();
  const control = join(trabajo, '_control');
  const guardar = (nombre: string, dato: object) =>
    writeFileSync(join(control, nombre), JSON.stringify(dato, null, 1));
  mkdirSync(control);
  // Papers 0 to 199 get eight runs and the others seven. As 400 is a multiple of 20, run and paper
  // agree on the rubro: run 2007 is of 'Papel 7', rubro 7.
  for (let n = 0; n < CORRIDAS; n++) {
    mkdirSync(join(control, 'corridas', corrida(n)), { recursive: true });
    guardar(join('corridas', corrida(n), 'estado.json'), {
      id: corrida(n),
      estado: 'terminada',
      ejercicio: '2026',
      esfuerzo: 'max',
      rubro: `${n % 20}`,
      papel: `Papel ${n % PAPELES}`,
      revision: 'juez',
      inicio: '2026-10-09T18:00:00.000Z',
      fin: '2026-10-09T18:25:00.000Z',
    });
  }
  const rubros = Array.from({ length: 20 }, (_, n) => ({ clave: `${n}`, nombre: `Rubro ${n}` }));
  // Each paper points to the run with its own number, which exists because there are more runs
  // than papers.
  const papeles = Array.from({ length: PAPELES }, (_, n) => ({
    rubro: `${n % 20}`,
    nombre: `Papel ${n}`,
    estado: 'listo',
    corrida: corrida(n),
    desde: '2026-10-09T18:00:00.000Z',
    nota: 'Una nota de las que deja quien lo revisó.',
  }));
  guardar('alta.json', { empresa: 'Grande', ejercicios: { 2026: {} } });
  guardar('avance.json', { version: 1, ejercicios: { 2026: { rubros, papeles } } });
  return trabajo;
}

export function medir(): Medida[] {
  const { PYTHON, PYTHON_ENTORNO } = elegirInterprete(leerSistema(''));
  const cwd = armarAuditoria();
  const env = { ...process.env, ...PYTHON_ENTORNO };
  // The programs get no path to the audit in their arguments, only the working folder. A failed
  // exit throws, since a program that stops early would pass for a fast one.
  const tarda = (args: readonly string[]) => {
    const inicio = performance.now();
    if (spawnSync(PYTHON!, args, { cwd, env }).status !== 0) throw new Error('El programa falló.');
    return performance.now() - inicio;
  };
  const avance = join(RAIZ, 'plugin/programas/avance.py');
  const tablero = join(RAIZ, 'plugin/programas/tablero.py');
  // Ends in '--nota' on purpose: the text is added on each call, 'Nota 0' to 'Nota 9', so each run
  // has something new to write. Rubro and name must match a paper that armarAuditoria created.
  const papel = [
    avance,
    'papel',
    '--rubro',
    '7',
    '--nombre',
    'Papel 7',
    '--estado',
    'listo',
    '--nota',
  ];
  // spawnSync blocks, so the runs follow one another without overlapping.
  const mejor = (args: (vez: number) => string[]) =>
    Math.min(...Array.from({ length: VECES }, (_, vez) => tarda(args(vez))));
  const solo = mejor(() => ['-c', 'pass']).toFixed(0);
  const en = `en una auditoría de ${PAPELES} papeles y ${CORRIDAS} corridas (Python solo: ${solo} ms)`;
  return [
    {
      nombre: `Leer el avance ${en}`,
      valor: mejor(() => [avance, 'ver']),
      limite: LIMITE,
      unidad: 'ms',
    },
    {
      nombre: `Decir cómo trabaja cada papel ${en}`,
      valor: mejor(() => [tablero, 'ver']),
      limite: LIMITE,
      unidad: 'ms',
    },
    {
      nombre: `Anotar un papel ${en}`,
      valor: mejor(vez => [...papel, `Nota ${vez}`]),
      limite: LIMITE,
      unidad: 'ms',
    },
  ];
}
