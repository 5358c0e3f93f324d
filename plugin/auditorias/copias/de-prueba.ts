// Una auditoría con sus carpetas, y su copia, para las pruebas.
import { execFileSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { RAIZ } from '../../../app/cimientos/nucleo/principal/lugares.ts';
import { ultimoJson } from '../../../app/cimientos/programas/principal/respuesta.ts';
import { programa, python } from '../../de-prueba.ts';

export const PROGRAMA = join(RAIZ, 'plugin/programas/espejo_carpeta.py');

/** Cada archivo con lo que dice y su fecha: si algo lo tocó, ya no es igual. */
const RETRATO = `
import os, sys, json, hashlib
def de(ruta):
    s = os.lstat(ruta)
    dicho = os.readlink(ruta) if os.path.islink(ruta) else hashlib.sha1(open(ruta, "rb").read()).hexdigest() if os.path.isfile(ruta) else ""
    return [dicho, str(s.st_mtime_ns), str(s.st_ctime_ns), s.st_mode]
raiz = sys.argv[1]
print(json.dumps({os.path.relpath(r, raiz): de(r) for d, ds, fs in os.walk(raiz) for r in [d, *(os.path.join(d, f) for f in fs)]}))`;

/**
 * Paths are relative to the folder, which itself appears as ".". Links to files are recorded by
 * their target text, files by SHA-1, directories by an empty string. Times travel as strings
 * because nanosecond values exceed what a JavaScript number holds exactly. Access time is left
 * out, since merely reading can change it.
 */
export function retrato(carpeta: string): Record<string, [string, string, string, number]> {
  return JSON.parse(python(['-c', RETRATO, carpeta]).salida);
}

const todas = carpetaPasajera();

export function auditoria(archivos: Record<string, string> = {}) {
  const casa = mkdtempSync(join(todas, 'casa-'));
  const cliente = join(casa, 'Cliente');
  const poner = (nombre: string, contenido: string) => {
    mkdirSync(dirname(join(cliente, nombre)), { recursive: true });
    writeFileSync(join(cliente, nombre), contenido);
  };
  // Must run before poner: its recursive mkdir would already have made Cliente, and this plain
  // mkdirSync would then throw.
  for (const carpeta of ['Cliente', 'Equipo', 'Legajo']) mkdirSync(join(casa, carpeta));
  for (const [nombre, contenido] of Object.entries(archivos)) poner(nombre, contenido);
  const trabajo = join(casa, 'Varemo/ACME');
  const datos = { empresa: 'ACME', ejercicio: '2026', trabajo };
  const carpetas = { cliente, equipo: join(casa, 'Equipo'), legajo: join(casa, 'Legajo') };
  // Keys double as flag names, giving --empresa ACME --ejercicio 2026 and so on; renaming one
  // changes the command line.
  const args = Object.entries({ ...datos, ...carpetas }).flatMap(([c, v]) => [`--${c}`, v]);
  // Registration comes before any correr, which uses trabajo as its working directory, a folder
  // not created directly here.
  programa('alta.py', ['guardar', '--json', ...args]);
  const espejo = join(casa, 'Varemo/ACME (espejos)/2026/cliente');
  return {
    ...carpetas,
    casa,
    trabajo,
    espejo,
    poner,
    estado: () => JSON.parse(readFileSync(join(espejo, '_control/estado.json'), 'utf8')),
    copiado: (nombre: string) => readFileSync(join(espejo, 'archivos', nombre), 'utf8'),
    /** Lo corre como la aplicación; `antes` es código que descompone algo antes de empezar. */
    correr(args = ['cliente'], antes = '') {
      // Under -c, argv[0] is "-c", so the shift puts the program's path there. run_path does not
      // add a plain script's folder to sys.path, hence the append. Because antes runs in the same
      // process, its patches to modules reach the program; it must start at column zero.
      const guion = `
import os, runpy, sys
sys.argv = sys.argv[1:]
sys.path.append(os.path.dirname(sys.argv[0]))
${antes}
runpy.run_path(sys.argv[0], run_name="__main__")`;
      const { codigo, salida } = python(['-c', guion, PROGRAMA, ...args, '--json'], {
        cwd: trabajo,
      });
      // biome-ignore lint/suspicious/noExplicitAny: cada prueba sabe qué contesta
      return { codigo, salida, dicho: ultimoJson(salida) as any };
    },
  };
}

/**
 * A relative target resolves from the folder holding the link, not from the current directory.
 */
export const liga = (a: string, en: string) => void execFileSync('ln', ['-s', a, en]);
