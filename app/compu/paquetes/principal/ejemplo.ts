// Los paquetes de Python mientras la aplicación se fotografía.

import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { paquetes, VistaPaquetes } from '../comun/puente.ts';

/** Una escena puede poner otra cosa. */
export const foto: VistaPaquetes = { estado: 'bien', texto: '', supo: true };

export const ejemplo: Respuestas<typeof paquetes> = {
  estadoPaquetes: () => foto,
  revisarPaquetes: () => foto,
};
