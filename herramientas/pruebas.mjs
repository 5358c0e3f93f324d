// Corre las pruebas, que viven junto a lo que prueban (*.test.ts):
//   npm run prueba                 todas
//   npm run prueba -- app/comun    sólo las de esas carpetas o archivos
import { readdirSync, rmSync, statSync } from 'node:fs';
import { join, relative } from 'node:path';
import { pathToFileURL } from 'node:url';
import { conTemporalPropio, correr, en, RAIZ, seCorrio } from './comun.mjs';
import { construir, NODE } from './construir.mjs';
import { preparar } from './preparar.mjs';

/** Un archivo acaba con su última prueba, aunque algo suyo siga abierto; los primeros Node 20 no lo saben hacer. */
const [mayor, menor] = process.versions.node.split('.').map(Number);
const SIN_ESPERAR = mayor > 20 || menor >= 14 ? ['--test-force-exit'] : [];

function buscar(carpeta, hallados = []) {
  for (const nombre of readdirSync(carpeta)) {
    if (nombre === 'node_modules' || nombre === 'dist' || nombre.startsWith('.')) continue;
    const ruta = join(carpeta, nombre);
    if (statSync(ruta).isDirectory()) buscar(ruta, hallados);
    else if (nombre.endsWith('.test.ts')) hallados.push(relative(RAIZ, ruta).replaceAll('\\', '/'));
  }
  return hallados;
}

export async function pruebas(pedidas = []) {
  const { build } = await import('esbuild');
  const todas = buscar(RAIZ).filter(
    r => pedidas.length === 0 || pedidas.some(p => r.startsWith(p)),
  );
  if (todas.length === 0) {
    console.error('Ahí no hay pruebas.');
    return 1;
  }
  // Cada corrida arma lo suyo aparte: dos terminales pueden probar a la vez.
  const salida = en('dist', `pruebas-${process.pid}`);
  try {
    await build({
      ...NODE,
      absWorkingDir: RAIZ,
      entryPoints: todas,
      outbase: '.',
      outdir: salida,
      sourcemap: 'inline',
      packages: 'external',
    });
    const archivos = todas.map(ruta => join(salida, ruta.replace(/\.ts$/, '.js')));
    return await correr(process.execPath, [
      '--enable-source-maps',
      `--import=${pathToFileURL(en('herramientas', 'sobras.mjs'))}`,
      '--test',
      ...SIN_ESPERAR,
      '--test-reporter=spec',
      // Sólo para una que se traba: en una compu ocupada, las de la página tardan varias veces más.
      '--test-timeout=600000',
      ...archivos,
    ]);
  } finally {
    rmSync(salida, { recursive: true, force: true });
  }
}

if (seCorrio(import.meta.url)) {
  await preparar();
  await construir();
  conTemporalPropio();
  process.exitCode = await pruebas(process.argv.slice(2));
}
