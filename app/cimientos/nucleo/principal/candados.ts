// Lo que el plugin tiene apagado. Se lee cada vez: puede cambiar con la aplicación abierta.
import { join } from 'node:path';
import { esRegistro } from '../comun/formas.ts';
import { leerJsonYa } from './archivos.ts';

/** Sin su candado, o si no se puede leer, está prendido. */
export function prendido(recursos: string, cual: string): boolean {
  const candados = leerJsonYa(join(recursos, 'plugin', 'candados.json'));
  const suyo = esRegistro(candados) ? candados[cual] : null;
  return !(esRegistro(suyo) && suyo.prendida === false);
}
