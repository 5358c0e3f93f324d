// Un botón que pide unos archivos y espera a que un programa los lea. Tarda: quien se va a otra auditoría y regresa ve que
// sigue, y no los da otra vez. Lo que sale en una auditoría no se dice en otra.
//
//   leerAlPicar($('#cuadre-cuadrar')!, $('#cuadre-mensaje')!, {
//     leer: en => varemo.cuadrarEstados(en),
//     fecha: () => visor?.cuadre?.fecha,
//     …
//   });
import { paraDecirDespues } from '../../../asistente/chat/renderer/mensajes/despues.ts';
import { laQueSeVe } from '../../../cimientos/panel/renderer/en_esta.ts';
import { alDejarDeVer } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { type EnCual, enCual } from './caja.ts';
import { esperarOtro } from './llega.ts';

interface ComoLee {
  leer: (en: EnCual) => Promise<object>;
  /** La de lo último que se anotó. */
  fecha: () => string | null | undefined;
  /** Al picar: cuáles archivos. */
  elige: string;
  /** A quien regresa mientras se leen. */
  sigue: string;
  /** Con el panel ya al día, y si todavía no llega. */
  listo: readonly [alDia: string, enUnMomento: string];
  noSePudo: string;
  /** Lo mismo, a quien ya ve otra. */
  noQuedo: string;
}

export function leerAlPicar(boton: HTMLButtonElement, mensaje: HTMLElement, como: ComoLee): void {
  const seLeen = new Set<Trabajo>();
  const pintar = (frase: string) => {
    boton.disabled = seLeen.has(laQueSeVe());
    ponerTexto(mensaje, frase);
  };

  boton.addEventListener('click', async () => {
    const en = enCual();
    const llega = esperarOtro(como.fecha);
    const siYaSeFue = paraDecirDespues();
    const seVe = () => laQueSeVe() === en.trabajo;
    const decir = (frase: string) => seVe() && pintar(frase);
    seLeen.add(en.trabajo);
    decir(como.elige);
    const dicho = await como.leer(en).catch(() => ({ error: como.noSePudo }));
    const salio = !('error' in dicho || 'cancelado' in dicho);
    const alDia = salio && (await llega());
    seLeen.delete(en.trabajo);
    if (salio) decir(como.listo[alDia ? 0 : 1]);
    else if (!('error' in dicho)) decir('');
    else if (seVe()) pintar(String(dicho.error));
    else siYaSeFue(`${como.noQuedo} ${dicho.error}`);
  });
  // La que sigue se sabe un momento después.
  alDejarDeVer(() => queueMicrotask(() => pintar(seLeen.has(laQueSeVe()) ? como.sigue : '')));
}
