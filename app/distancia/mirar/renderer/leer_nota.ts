// «Leer» una nota de la copia que se ve.
import { laQueSeVe } from '../../../cimientos/panel/renderer/en_esta.ts';
import { abrirDesde } from '../../../cimientos/piezas/renderer/botones/abrir.ts';
import { boton } from '../../../cimientos/piezas/renderer/nodo.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';

/** `carpeta` es la de la copia que la trae, si no es la que se ve. */
export function botonLeer(ruta: string, carpeta?: Trabajo): HTMLButtonElement {
  const suyo: HTMLButtonElement = boton('boton-vidrio ver', 'Leer', () => {
    const deCual = laQueSeVe();
    const llega = varemo.abrirNota({ trabajo: carpeta ?? deCual, ruta });
    return abrirDesde(
      suyo,
      llega.then(dicho => {
        // La de un cliente no se abre sobre lo de otro.
        if (laQueSeVe() !== deCual) return null;
        return carpeta && dicho.nota ? { ...dicho, nota: { ...dicho.nota, de: carpeta } } : dicho;
      }),
    );
  });
  return suyo;
}
