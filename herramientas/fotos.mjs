// La aplicación recorre sus pantallas, de día y de noche, y revisa cada una:
//   npm run fotos                todas las escenas
//   npm run fotos -- glosario    sólo esa
import { pathToFileURL } from 'node:url';
import { en } from './comun.mjs';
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

if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href) {
  await preparar();
  process.exitCode = await fotos(process.argv.slice(2));
}
