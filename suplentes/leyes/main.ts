// Las páginas oficiales de las leyes, en chico y en esta compu:
//   node dist/programas/leyes.js [--puerto N]
import { createInterface } from 'node:readline';
import { parseArgs } from 'node:util';
import { SITIOS, type Sitio } from './paginas.ts';
import { abrirPaginas, FALLAS, type Falla } from './servidor.ts';

const { values } = parseArgs({ options: { puerto: { type: 'string', default: '0' } } });
const paginas = await abrirPaginas({ puerto: Number(values.puerto) });
console.log(`Las páginas de las leyes contestan en ${paginas.direccion}`);
for (const [nombre, donde] of Object.entries(paginas.entorno)) console.log(`  ${nombre}=${donde}`);
console.log('Escribe «reforma» para que cambie la LISR, o un sitio y su falla («diputados negada»):');
for (const [falla, que] of Object.entries(FALLAS)) console.log(`  ${falla.padEnd(10)} ${que}`);

createInterface({ input: process.stdin }).on('line', renglon => {
  const [sitio = '', falla = ''] = renglon.trim().split(/\s+/);
  if (sitio === 'reforma') paginas.reformada = true;
  else if (Object.hasOwn(SITIOS, sitio) && Object.hasOwn(FALLAS, falla))
    paginas.fallas[sitio as Sitio] = falla as Falla;
  else return console.log('No hay un sitio o una falla con ese nombre.');
  console.log('Listo.');
});
