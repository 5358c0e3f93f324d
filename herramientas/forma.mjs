// Da formato a todo: lo de TypeScript con Biome y lo de Python con Black.
//   npm run forma              lo que cambie
//   npm run forma -- --revisar sólo dice qué no lo tiene
import { correr, en, seCorrio } from './comun.mjs';
import { python } from './python.mjs';

const BIOME = en('node_modules', '@biomejs', 'biome', 'bin', 'biome');

export async function forma(revisar = false) {
  const biome = revisar ? ['ci'] : ['check', '--write'];
  const black = ['-m', 'black', '--quiet', ...(revisar ? ['--check', '--diff'] : []), '.'];
  const codigos = [
    await correr(process.execPath, [BIOME, ...biome, '--diagnostic-level=error', '.']),
    await correr(python(), black),
  ];
  return codigos.every(codigo => codigo === 0) ? 0 : 1;
}

if (seCorrio(import.meta.url)) process.exitCode = await forma(process.argv.includes('--revisar'));
