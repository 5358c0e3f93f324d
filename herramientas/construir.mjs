// Arma lo que corre: el proceso principal, la página y lo que el escritorio le da al navegador.
// Sólo trabaja cuando algo cambió desde la última vez.
import {
  cpSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { en } from './comun.mjs';
import { armarEsqueleto } from './esqueleto.mjs';

const FUENTES = [
  'app',
  'escritorio',
  'suplentes',
  'photo',
  'herramientas',
  'package.json',
  'package-lock.json',
];
const SELLO = en('dist', '.sello');

/** Un texto que cambia cuando cambia cualquier archivo de lo que se arma. */
function sello() {
  const partes = [];
  const ver = ruta => {
    const datos = statSync(ruta);
    if (datos.isDirectory()) for (const nombre of readdirSync(ruta).sort()) ver(join(ruta, nombre));
    else partes.push(`${ruta}:${datos.size}:${datos.mtimeMs}`);
  };
  for (const fuente of FUENTES) if (existsSync(en(fuente))) ver(en(fuente));
  return partes.join('\n');
}

export const NODE = {
  bundle: true,
  platform: 'node',
  format: 'esm',
  target: 'node20',
  logLevel: 'warning',
};
const PAGINA = {
  bundle: true,
  format: 'iife',
  target: 'chrome120',
  charset: 'utf8',
  minify: true,
  logLevel: 'warning',
};

export async function construir() {
  const ahora = sello();
  if (existsSync(SELLO) && readFileSync(SELLO, 'utf8') === ahora) return false;
  const { build } = await import('esbuild');
  rmSync(en('dist', 'pagina'), { recursive: true, force: true });
  mkdirSync(en('dist', 'pagina'), { recursive: true });
  const programas = {
    main: 'app/main.ts',
    claude: 'suplentes/claude/main.ts',
    nube: 'suplentes/nube/main.ts',
  };
  const entradas = Object.fromEntries(
    Object.entries(programas).filter(([, ruta]) => existsSync(en(ruta))),
  );
  await Promise.all([
    build({
      ...NODE,
      absWorkingDir: en(),
      entryPoints: entradas,
      outdir: 'dist/programas',
      sourcemap: true,
      external: ['esbuild'],
    }),
    build({
      ...PAGINA,
      absWorkingDir: en(),
      entryPoints: { app: 'app/renderer/app.ts', estilos: 'app/renderer/estilos/estilos.css' },
      outdir: 'dist/pagina',
      loader: { '.svg': 'dataurl' },
    }),
    // Lo que corre en la ventana antes que la página: el hilo del escritorio y el puente.
    build({
      ...PAGINA,
      absWorkingDir: en(),
      entryPoints: { inicio: 'escritorio/pagina/inicio.ts' },
      globalName: 'inicio',
      outdir: 'dist/escritorio',
    }),
    build({
      ...PAGINA,
      absWorkingDir: en(),
      entryPoints: { puente: 'app/renderer/guion.ts' },
      outdir: 'dist/escritorio',
    }),
  ]);
  writeFileSync(
    en('dist', 'pagina', 'index.html'),
    armarEsqueleto(en('app', 'renderer', 'esqueleto')),
  );
  cpSync(en('escritorio', 'extension'), en('dist', 'escritorio', 'extension'), {
    recursive: true,
  });
  writeFileSync(SELLO, ahora);
  return true;
}

if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href) await construir();
