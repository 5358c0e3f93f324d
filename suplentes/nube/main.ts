// La nube del despacho, en chico y en esta compu:
//   node dist/programas/nube.js --datos CARPETA [--puerto N] [--falla FALLA] [--onedrive CARPETA]
import { createInterface } from 'node:readline';
import { parseArgs } from 'node:util';
import { esFalla, FALLAS } from './fallas.ts';
import { fundarConGente } from './poblar.ts';
import { abrirNube } from './servidor.ts';

const { values } = parseArgs({
  options: {
    datos: { type: 'string' },
    puerto: { type: 'string', default: '0' },
    falla: { type: 'string', default: 'bien' },
    onedrive: { type: 'string' },
  },
});

function terminar(frase: string): never {
  console.error(frase);
  process.exit(1);
}

if (!values.datos) terminar('Falta en qué carpeta guarda sus datos: --datos CARPETA');
if (!esFalla(values.falla)) terminar(`No hay una falla «${values.falla}».`);

const nube = await abrirNube(values.datos, {
  puerto: Number(values.puerto),
  falla: values.falla,
  onedrive: values.onedrive ?? null,
  fundar: fundarConGente,
}).catch(error => terminar(`No se pudo abrir la nube: ${error.message}`));

console.log(`La nube contesta en ${nube.direccion}`);
console.log(`Para unir una compu: VAREMO_NUBE=${nube.config}`);
console.log(`Para verla desde un celular: ${nube.direccion}/celular`);
console.log('Para que falle, escribe una de estas:');
for (const [falla, que] of Object.entries(FALLAS)) console.log(`  ${falla.padEnd(30)} ${que}`);

createInterface({ input: process.stdin }).on('line', renglon => {
  const falla = renglon.trim();
  if (falla && !esFalla(falla)) return console.log(`No hay una falla «${falla}».`);
  if (falla) nube.falla = falla;
  console.log(`Ahora: ${nube.falla}`);
});
