// Todo lo que se revisa antes de aceptar un cambio, en orden de lo que más pronto falla.
import { conEntornoPropio } from './comun.mjs';
import { preparar } from './preparar.mjs';

await preparar();
conEntornoPropio();
const { construir } = await import('./construir.mjs');
const { tipos } = await import('./tipos.mjs');
const { forma } = await import('./forma.mjs');
const { pruebas } = await import('./pruebas.mjs');
const { humo } = await import('./humo.mjs');
const { fotos } = await import('./fotos.mjs');
const { decirOtrasVersiones } = await import('./python.mjs');

const PASOS = [
  ['Los tipos', () => tipos()],
  ['La forma', () => forma(true)],
  ['Las pruebas', () => pruebas()],
  ['Una instalación', () => humo()],
  ['Las pantallas', () => fotos()],
];

await construir();
// Al final de todo, pase o no: entre miles de renglones nadie lo vería.
process.on('exit', decirOtrasVersiones);
for (const [nombre, paso] of PASOS) {
  const desde = performance.now();
  console.log(`\n— ${nombre} —`);
  const codigo = await paso();
  console.log(
    `${nombre}: ${codigo === 0 ? 'bien' : 'con fallas'} (${((performance.now() - desde) / 1000).toFixed(1)} s)`,
  );
  if (codigo !== 0) process.exit(1);
}
