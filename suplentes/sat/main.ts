// El SAT, en chico y en esta compu, con los comprobantes de la auditoría de ejemplo:
//   node dist/programas/sat.js --datos CARPETA [--puerto N] [--falla FALLA]
import { createInterface } from 'node:readline';
import { parseArgs } from 'node:util';
import { delEjemplo } from './ejemplo.ts';
import { esFalla, FALLAS } from './fallas.ts';
import { hacerEFirma } from './firma.ts';
import { abrirSat } from './servidor.ts';

const { values } = parseArgs({
  options: {
    datos: { type: 'string' },
    puerto: { type: 'string', default: '0' },
    falla: { type: 'string', default: 'bien' },
  },
});

function terminar(frase: string): never {
  console.error(frase);
  process.exit(1);
}

if (!values.datos) terminar('Falta en qué carpeta deja su e.firma de prueba: --datos CARPETA');
if (!esFalla(values.falla)) terminar(`No hay una falla «${values.falla}».`);

const suyo = delEjemplo();
const { cer, key, contrasena } = hacerEFirma(values.datos, suyo.rfc);
const sat = await abrirSat(suyo, { puerto: Number(values.puerto), falla: values.falla }).catch(
  error => terminar(`No se pudo abrir el SAT suplente: ${error.message}`),
);

console.log(`El SAT suplente contesta en ${sat.direccion}`);
console.log(`La e.firma de la empresa de ejemplo, con la contraseña “${contrasena}”:`);
console.log(`  ${cer}\n  ${key}`);
if (process.stdin.isTTY)
  console.log(`Para que falle, escribe una de éstas: ${Object.keys(FALLAS).join(', ')}`);

createInterface({ input: process.stdin }).on('line', renglon => {
  const falla = renglon.trim();
  if (falla && !esFalla(falla)) return console.log(`No hay una falla «${falla}».`);
  if (falla) sat.falla = falla;
  console.log(`Ahora: ${sat.falla}`);
});
