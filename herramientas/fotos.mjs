// La aplicación recorre sus pantallas, de día y de noche, y revisa cada una:
//   npm run fotos                todas las escenas
//   npm run fotos -- glosario    sólo esa
import { conTemporalPropio, en, seCorrio } from './comun.mjs';
import { preparar } from './preparar.mjs';

export async function fotos(pedidas = []) {
  const { construir } = await import('./construir.mjs');
  await construir();
  const corrida = await import('../dist/programas/fotografiar.js');
  return corrida.fotos({
    programa: en('dist', 'programas', 'main.js'),
    carpeta: en('fotos'),
    pedidas,
  });
}

if (seCorrio(import.meta.url)) {
  await preparar();
  conTemporalPropio();
  process.exitCode = await fotos(process.argv.slice(2));
}
