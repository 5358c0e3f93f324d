// El OneDrive del despacho se conecta desde la cuenta, desde el alta y mientras se copian las carpetas.
import { ponerVecinosDelAlta } from '../auditorias/alta/vecinos.ts';
import { ponerVecinosDeLasCopias } from '../copias/vecinos.ts';
import { ofrecerParte } from '../cuenta/partes.ts';
import { FOTO } from '../pagina.ts';
import { con, nodo } from '../piezas/nodo.ts';
import { varemo } from '../puente.ts';
import { acaboLaConexion, CONECTADO, conectarOneDriveAqui } from './conectar.ts';
import { bloqueOneDrive, repintarOneDrive } from './cuenta.ts';

/** El alta dijo que a esta compu sólo le falta conectarse. */
let falta = false;

function conectarEnElAlta(alListo: () => void): HTMLElement {
  falta = true;
  return conectarOneDriveAqui(() => {
    falta = false;
    alListo();
  });
}

/** Mientras se copian sus carpetas hay tiempo de conectarla. */
function conectarMientras(): HTMLElement | null {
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
  ofrecerParte('onedrive', bloqueOneDrive);
  ponerVecinosDelAlta({ conectar: conectarEnElAlta });
  ponerVecinosDeLasCopias({ conectarOneDrive: conectarMientras });
  if (FOTO) return;
  varemo.alOnedrive(({ error = null }) => {
    acaboLaConexion(error);
    repintarOneDrive(error ? { texto: error, error: true } : { texto: CONECTADO });
  });
}
