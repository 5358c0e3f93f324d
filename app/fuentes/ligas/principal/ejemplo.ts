// Lo que se contesta del OneDrive del despacho mientras la aplicación se fotografía.

import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { ligas } from '../comun/puente.ts';
import type { VistaOneDrive } from '../comun/registros.ts';

export const CODIGO = {
  codigo: 'VRM2K7XQ9',
  pagina: 'https://microsoft.com/devicelogin',
  minutos: 15,
};

/** Lo que una escena de fotos puede cambiar. */
export const foto = {
  estado: { aplicacion: null, directorio: null, conectado: false } as VistaOneDrive,
};

export const ejemplo: Respuestas<typeof ligas> = {
  onedrive: () => foto.estado,
  onedriveGuardar: () => ({ ok: true }),
  onedriveConectar: () => CODIGO,
  onedrivePagina: () => false,
  ligasEntendido: () => true,
};
