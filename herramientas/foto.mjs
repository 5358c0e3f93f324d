// Una foto de la página, sin nada en pantalla, y lo que se halla en ella:
//   npm run foto -- panel              deja fotos/panel.png
//   npm run foto -- panel --hora 22    con el cielo de esa hora
//   npm run foto -- cuenta --antes "document.getElementById('cuenta-boton').click()"
import { parseArgs } from 'node:util';
import { en, terminar } from './comun.mjs';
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
const { foto } = await import('../dist/programas/fotografiar.js');
process.exitCode = await foto({
  programa: en('dist', 'programas', 'main.js'),
  carpeta: en('fotos'),
  nombre,
  hora: values.hora ? Number(values.hora) : null,
  ...(values.antes && { antes: values.antes }),
  entorno: { ...process.env, ...(values.letra && { VAREMO_FOTO_LETRA: values.letra }) },
});
