// Los papeles que se están haciendo en esta compu, de cualquier auditoría: mientras haya, la compu no se
// duerme sola y salir lo dice.
import type { Linux } from '../../../cimientos/linux/principal/tipos.ts';
import type { Vive } from '../../../cimientos/programas/principal/vive.ts';
import type { CarpetaFila, QueueEntry } from './carpeta.ts';

interface Piezas {
  carpeta: Pick<CarpetaFila, 'corriendoEnLaFila'>;
  linux: Pick<Linux, 'activo' | 'listo' | 'mantenerCorridas'>;
  vive: Vive;
  /** A uno lo mataron: la fila lo regresa a su lugar. */
  alCortarse: () => unknown;
}

export function crearCorren({ carpeta, linux, vive, alCortarse }: Piezas) {
  let corridas = 0;
  let cortadas = '';

  /** Uno que acaba de nacer no dice su proceso. */
  const sigue = ({ pid }: QueueEntry) => !pid || vive(pid);
  const papelesQueCorren = async () => (await carpeta.corriendoEnLaFila()).filter(sigue);

  return {
    papelesQueCorren,
    trabajo: () => ({ corridas }),
    async contarPapeles(): Promise<void> {
      const dicen = await carpeta.corriendoEnLaFila();
      const siguen = dicen.filter(sigue);
      corridas = siguen.length;
      // Se apagó con ellos: mientras no conteste, nada los regresa.
      if (linux.activo() && !linux.listo()) return;
      const deAntes = cortadas;
      cortadas = dicen.flatMap(uno => (siguen.includes(uno) ? [] : uno.id)).join();
      // Una sola vez: la carpeta del que no se pudo regresar quizá no está.
      if (cortadas && cortadas !== deAntes) void alCortarse();
      // Si la aplicación se cae, Linux no se apaga con ellos a la mitad.
      if (corridas > 0 && linux.activo()) await linux.mantenerCorridas();
    },
  };
}
