// Da formato a todo: lo de TypeScript con Biome y lo de Python con Black.
//   npm run forma              lo que cambie
//   npm run forma -- --revisar sólo dice qué no lo tiene
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { correr, en, RAIZ, seCorrio, terminar } from './comun.mjs';
import { python } from './python.mjs';

const BIOME = en('node_modules', '@biomejs', 'biome', 'bin', 'biome');

/** Lo que cruza entre el plugin y la aplicación se describe en Python: aquí queda también en TypeScript. */
const DESCRITO = {
  'plugin/papeles/revision/aprobacion.py': 'app/papeles/revision/comun/aprobacion.ts',
};

/** Cuáles ya no dicen lo mismo; si no se están revisando, las pone al día. */
function alDia(revisar) {
  return Object.entries(DESCRITO).filter(([de, para]) => {
    const { stdout, stderr, status } = spawnSync(python(), [en('herramientas', 'formas.py'), de], {
      cwd: RAIZ,
      encoding: 'utf8',
    });
    if (status !== 0) terminar(stderr);
    if (existsSync(en(para)) && readFileSync(en(para), 'utf8') === stdout) return false;
    if (revisar) console.error(`${para} ya no dice lo que ${de}: corre «npm run forma».`);
    else writeFileSync(en(para), stdout);
    return revisar;
  });
}

export async function forma(revisar = false) {
  const atrasados = alDia(revisar);
  const biome = revisar ? ['ci'] : ['check', '--write'];
  // En un archivo, los colores no dejan leer lo que falla.
  if (!process.stdout.isTTY) biome.push('--colors=off');
  const black = ['-m', 'black', '--quiet', ...(revisar ? ['--check', '--diff'] : []), '.'];
  const codigos = [
    await correr(process.execPath, [BIOME, ...biome, '--diagnostic-level=error', '.']),
    await correr(python(), black),
  ];
  return atrasados.length === 0 && codigos.every(codigo => codigo === 0) ? 0 : 1;
}

if (seCorrio(import.meta.url)) process.exitCode = await forma(process.argv.includes('--revisar'));
