// Varias compus de un mismo despacho a la vez, para usarlas como su gente:
//   npm run convivir -- CARPETA ana=encargada julian=socio luis=auxiliar
// `herramientas/convivir.ts` dice cómo se les habla.
import { mkdirSync, rmSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { conEntornoPropio, en, terminar } from './comun.mjs';
import { preparar } from './preparar.mjs';

const [carpeta, ...quienes] = process.argv.slice(2);
if (!carpeta || quienes.length === 0)
  terminar('Dile en qué carpeta y quiénes: npm run convivir -- CARPETA ana=encargada julian=socio');
await preparar();
const { construir, NODE } = await import('./construir.mjs');
await construir();
conEntornoPropio();
const { build } = await import('esbuild');
const armado = en('dist', `convivir-${process.pid}`);
mkdirSync(armado);
process.once('exit', () => rmSync(armado, { recursive: true, force: true }));
await build({
  ...NODE,
  absWorkingDir: en(),
  entryPoints: ['herramientas/convivir.ts'],
  outdir: armado,
  packages: 'external',
});
const { convivir } = await import(pathToFileURL(join(armado, 'convivir.js')).href);
await convivir(resolve(carpeta), Object.fromEntries(quienes.map(uno => uno.split('='))));
