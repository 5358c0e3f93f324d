// Los paquetes de Python mientras la aplicación se fotografía.
import type { paquetes, VistaPaquetes } from '../../comun/paquetes/puente.ts';
import type { Respuestas } from '../../comun/puente/tabla.ts';

/** Una escena puede poner otra cosa. */
export const foto: VistaPaquetes = { estado: 'bien', texto: '', supo: true };

export const ejemplo: Respuestas<typeof paquetes> = {
  estadoPaquetes: () => foto,
  revisarPaquetes: () => foto,
};
