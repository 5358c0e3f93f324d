// Corre las pruebas, que viven junto a lo que prueban (*.test.ts):
//   npm run prueba                 todas
//   npm run prueba -- app/comun    sólo las de esas carpetas o archivos
import { readdirSync, rmSync, statSync, writeFileSync } from 'node:fs';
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

/**
 * Las que pueden ir en un mismo proceso, y cuántas: encenderlo, y el navegador de las de la página, tarda más
 * que ellas. Las demás abren lo suyo en la compu, y cada archivo va aparte.
 */
const JUNTAS = { renderer: 5, comun: 20 };

/** Cada grupo con los archivos que corre, uno tras otro y cada uno con sus `before` y sus `after`. */
function agrupar(rutas) {
  const grupos = [];
  const abiertos = new Map();
  for (const ruta of rutas) {
    const [de, barrio, ...resto] = ruta.split('/');
    const lado = Object.keys(JUNTAS).find(uno => resto.includes(uno));
    const cual = lado && `${de}/${barrio}/${lado}`;
    let grupo = abiertos.get(cual);
    if (!grupo || grupo.length === JUNTAS[lado]) {
      grupo = [];
      grupos.push(grupo);
      if (cual) abiertos.set(cual, grupo);
    }
    grupo.push(ruta);
  }
  return grupos;
}

const guionDe = grupo => `import { after, describe } from 'node:test';
${grupo.map(ruta => `describe('${ruta}', async () => { await import('./${ruta.replace(/\.ts$/, '.js')}'); });`).join('\n')}
after(() => globalThis.navegadorLibre?.escritorio.cerrar());
`;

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
    const archivos = agrupar(todas).map((grupo, i) => {
      const archivo = join(salida, `${String(i).padStart(3, '0')}.js`);
      writeFileSync(archivo, guionDe(grupo));
      return archivo;
    });
    return await correr(process.execPath, [
      '--enable-source-maps',
      `--import=${pathToFileURL(en('herramientas', 'sobras.mjs'))}`,
      '--test',
      ...SIN_ESPERAR,
      '--test-reporter=spec',
      // Sólo para una que se traba: en una compu ocupada, las de la página tardan varias veces más.
      '--test-timeout=900000',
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
