// Abre la aplicación sin nada en pantalla, le toma una foto a la página y la cierra:
//   npm run foto -- panel              deja fotos/panel.png
//   npm run foto -- panel --hora 22    con el cielo de esa hora
//   npm run foto -- cuenta --antes "document.getElementById('cuenta').click()"
import { parseArgs } from 'node:util';
import { correr, en, terminar } from './comun.mjs';
import { preparar } from './preparar.mjs';

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: { hora: { type: 'string' }, letra: { type: 'string' }, antes: { type: 'string' } },
});
const [nombre] = positionals;
if (!nombre || !/^[\w-]+$/.test(nombre))
  terminar('Di cómo se llama la foto, con letras y guiones: npm run foto -- panel');

await preparar();
const { construir } = await import('./construir.mjs');
await construir();
process.exitCode = await correr(process.execPath, [en('dist', 'programas', 'main.js')], {
  env: {
    ...process.env,
    VAREMO_FOTO: en('fotos', nombre),
    ...(values.hora && { VAREMO_FOTO_HORA: values.hora }),
    ...(values.antes && { VAREMO_FOTO_ANTES: values.antes }),
    ...(values.letra && { VAREMO_FOTO_LETRA: values.letra }),
  },
});
if (process.exitCode === 0) console.log(`fotos/${nombre}.png`);
