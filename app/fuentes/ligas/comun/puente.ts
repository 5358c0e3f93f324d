// Lo que la página pide del OneDrive del despacho.
import { avisa, pide, pideDe, type Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import type { CodigoDeMicrosoft, VistaOneDrive } from './registros.ts';

export const ligas = {
  onedrive: pide<() => VistaOneDrive>('onedrive:estado'),
  onedriveGuardar:
    pide<
      (
        dicho: { aplicacion: string; directorio: string },
        /** También queda en el alta de la que se ve, si hay una. */
        trabajo: Trabajo | null,
      ) => { ok: true } | { error: string }
    >('onedrive:guardar'),
  onedriveConectar: pide<() => CodigoDeMicrosoft | { error: string }>('onedrive:conectar'),
  /** Abre la página donde se escribe el código, y ninguna otra. */
  onedrivePagina: pide<(pagina: string) => boolean>('onedrive:pagina'),
  /** La persona cerró el aviso de esa clave, en esa auditoría. */
  ligasEntendido: pideDe<(clave: string) => true>('ligas:entendido'),
  /** Acabó la conexión que esperaba un código. */
  alOnedrive: avisa<{ ok?: true; error?: string }>('onedrive:conectado'),
  /** Llegó la aplicación que alguien guardó en otra compu del despacho. */
  alLlegarAplicacion: avisa('onedrive:llego'),
};
