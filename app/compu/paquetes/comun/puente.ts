// Los paquetes de Python que pide cada versión: si se están bajando, y volver a intentarlo.
import { avisa, pide } from '../../../cimientos/puente/comun/tabla.ts';

export interface VistaPaquetes {
  estado: 'bien' | 'instalando' | 'fallo';
  /** Lo que dice la pastilla de arriba; vacío si no sale. */
  texto: string;
  /** La última vez se pudo preguntar; si no, «bien» sólo quiere decir que no se sabe. */
  supo: boolean;
}

export const paquetes = {
  estadoPaquetes: pide<() => VistaPaquetes>('paquetes:estado'),
  revisarPaquetes: pide<() => VistaPaquetes>('paquetes:revisar'),
  alEstadoPaquetes: avisa<VistaPaquetes>('paquetes:estado'),
};
