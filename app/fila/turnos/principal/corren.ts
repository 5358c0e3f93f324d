// Los papeles que se están haciendo en esta compu, de cualquier auditoría: mientras haya, la compu no se
// duerme sola y salir lo dice.
import type { Linux } from '../../../cimientos/linux/principal/tipos.ts';
import type { Vive } from '../../../cimientos/programas/principal/vive.ts';
import type { CarpetaFila } from './carpeta.ts';

interface Piezas {
  carpeta: Pick<CarpetaFila, 'corriendoEnLaFila'>;
  linux: Pick<Linux, 'activo' | 'mantenerCorridas'>;
  vive: Vive;
}

export function crearCorren({ carpeta, linux, vive }: Piezas) {
  let corridas = 0;

  /** Uno que acaba de nacer no dice su proceso. */
  const papelesQueCorren = async () =>
    (await carpeta.corriendoEnLaFila()).filter(({ pid }) => !pid || vive(pid));

  return {
    papelesQueCorren,
    trabajo: () => ({ corridas }),
    async contarPapeles(): Promise<void> {
      corridas = (await papelesQueCorren()).length;
      // Si la aplicación se cae, Linux no se apaga con ellos a la mitad.
      if (corridas > 0 && linux.activo()) await linux.mantenerCorridas();
    },
  };
}
