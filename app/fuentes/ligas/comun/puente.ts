// Lo que la página pide del OneDrive del despacho.
import { avisa, pide } from '../../../cimientos/puente/comun/tabla.ts';
import type { CodigoDeMicrosoft, VistaOneDrive } from './registros.ts';

export const ligas = {
  onedrive: pide<() => VistaOneDrive>('onedrive:estado'),
  onedriveGuardar:
    pide<(dicho: { aplicacion: string; directorio: string }) => { ok: true } | { error: string }>(
      'onedrive:guardar',
    ),
  onedriveConectar: pide<() => CodigoDeMicrosoft | { error: string }>('onedrive:conectar'),
  /** Abre la página donde se escribe el código, y ninguna otra. */
  onedrivePagina: pide<(pagina: string) => boolean>('onedrive:pagina'),
  /** La persona cerró el aviso de esa clave, en esa auditoría. */
  ligasEntendido: pide<(trabajo: string, clave: string) => true>('ligas:entendido'),
  /** Acabó la conexión que esperaba un código. */
  alOnedrive: avisa<{ ok?: true; error?: string }>('onedrive:conectado'),
};
