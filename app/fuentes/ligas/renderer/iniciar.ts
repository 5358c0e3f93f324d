// El OneDrive del despacho se conecta desde la cuenta, desde el alta y mientras se copian las carpetas.

import { con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { FOTO } from '../../../cimientos/piezas/renderer/pagina.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { acaboLaConexion, CONECTADO, conectarOneDriveAqui } from './conectar.ts';
import { repintarOneDrive } from './cuenta.ts';

/** El alta dijo que a esta compu sólo le falta conectarse. */
let falta = false;

export function conectarEnElAlta(alListo: () => void): HTMLElement {
  falta = true;
  return conectarOneDriveAqui(() => {
    falta = false;
    alListo();
  });
}

/** Mientras se copian sus carpetas hay tiempo de conectarla. */
export function conectarMientras(): HTMLElement | null {
  if (!falta) return null;
  return con(
    nodo('div', 'conectar-onedrive'),
    nodo('strong', '', 'Mientras se copian, conecta el OneDrive del despacho'),
    nodo(
      'p',
      'nota chica',
      'Sin eso, los papeles que se terminen aquí saldrán sólo en texto, sin liga a sus fuentes. Es una sola vez, con un código en la página de Microsoft.',
    ),
    conectarOneDriveAqui(() => {
      falta = false;
    }),
  );
}

export function iniciarLigas(): void {
  if (FOTO) return;
  varemo.alOnedrive(({ error = null }) => {
    acaboLaConexion(error);
    repintarOneDrive(error ? { texto: error, error: true } : { texto: CONECTADO });
  });
}
