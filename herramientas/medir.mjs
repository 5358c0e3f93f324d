// Mide en una sola corrida lo que la aplicación tarda y gasta, junto a lo mejor que da esta compu:
//   npm run medir            todo
//   npm run medir -- texto   sólo esa medida
import { existsSync, readdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { en } from './comun.mjs';
import { preparar, prepararPantalla } from './preparar.mjs';

await preparar();
await prepararPantalla();
const { armarAplicacion, construir, NODE } = await import('./construir.mjs');
await construir();
const { build, stop, transform } = await import('esbuild');

const pedidas = process.argv.slice(2);
const nombres = readdirSync(en('herramientas', 'medidas'))
  .filter(n => n.endsWith('.ts'))
  .map(n => n.slice(0, -3))
  .filter(n => pedidas.length === 0 || pedidas.includes(n));
const salida = en('dist', `medidas-${process.pid}`);
// Cada medida trae a quien borra sus carpetas cuando todo acaba.
process.setMaxListeners(process.getMaxListeners() + nombres.length);
let fallas = 0;
try {
  await build({
    ...NODE,
    absWorkingDir: en(),
    entryPoints: nombres.map(n => `herramientas/medidas/${n}.ts`),
    outdir: salida,
    packages: 'external',
  });
  for (const nombre of nombres) {
    const { medir } = await import(pathToFileURL(join(salida, `${nombre}.js`)).href);
    for (const { nombre: que, valor, limite, unidad } of await medir({ armarAplicacion })) {
      const cabe = valor <= limite;
      if (!cabe) fallas++;
      console.log(
        `${cabe ? 'bien ' : 'PASA '} ${que}: ${redondo(valor)} ${unidad} (límite ${redondo(limite)})`,
      );
    }
  }
} finally {
  if (existsSync(salida)) rmSync(salida, { recursive: true, force: true });
}
if (fallas > 0)
  console.log(`\n${fallas} ${fallas === 1 ? 'medida pasa' : 'medidas pasan'} de su límite.`);
// Quien armó las medidas se quejaría de que lo dejaron sin contestarle: muchas detienen a este proceso.
await transform('');
await stop();
process.exit(fallas === 0 ? 0 : 1);

function redondo(n) {
  return n >= 100 ? Math.round(n) : Number(n.toPrecision(3));
}
