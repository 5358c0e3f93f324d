// «Leer» una nota de la copia que se ve.
import { laQueSeVe } from '../../../cimientos/panel/renderer/en_esta.ts';
import { type Apertura, abrirDesde } from '../../../cimientos/piezas/renderer/botones/abrir.ts';
import { boton } from '../../../cimientos/piezas/renderer/nodo.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';

/** `carpeta` es la de la copia que la trae, si no es la que se ve. */
export async function abrirNotaDe(ruta: string, carpeta?: Trabajo): Promise<Apertura | null> {
  const deCual = laQueSeVe();
  const dicho = await varemo.abrirNota({ trabajo: carpeta ?? deCual, ruta });
  // La de un cliente no se abre sobre lo de otro.
  if (laQueSeVe() !== deCual) return null;
  return carpeta && dicho.nota ? { ...dicho, nota: { ...dicho.nota, de: carpeta } } : dicho;
}

/** `alLeer` corre cuando ya se abrió. */
export function botonLeer(ruta: string, carpeta?: Trabajo, alLeer?: () => void): HTMLButtonElement {
  const suyo: HTMLButtonElement = boton('boton-vidrio ver', 'Leer', async () => {
    if (await abrirDesde(suyo, abrirNotaDe(ruta, carpeta))) alLeer?.();
  });
  return suyo;
}
