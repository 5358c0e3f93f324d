// El OneDrive del despacho se conecta desde la cuenta, desde el alta y mientras se copian las carpetas.

import { revisarAlta } from '../../../auditorias/lista/renderer/alta/revisar.ts';
import { vistaActual } from '../../../cimientos/marco/renderer/vistas.ts';
import { con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { acaboLaConexion, CONECTADO, conectarOneDriveAqui } from './conectar.ts';
import { repintarOneDrive } from './cuenta.ts';

/** Lo que el alta ofrece mientras a esta compu sólo le falte conectarse; con otra carpeta deja de estar. */
let enElAlta: HTMLElement | null = null;
const yaNoFalta = () => {
  enElAlta = null;
};

export function conectarEnElAlta(alListo: () => void): HTMLElement {
  enElAlta = conectarOneDriveAqui(() => {
    yaNoFalta();
    alListo();
  });
  return enElAlta;
}

/** Mientras se copian sus carpetas hay tiempo de conectarla. */
export function conectarMientras(): HTMLElement | null {
  if (!enElAlta?.isConnected) return null;
  const porQue = [
    nodo('strong', '', 'Mientras se copian, conecta el OneDrive del despacho'),
    nodo(
      'p',
      'nota chica',
      'Sin eso, los papeles que se terminen aquí saldrán sólo en texto, sin liga a sus fuentes. Es una sola vez, con un código en la página de Microsoft.',
    ),
  ];
  const conectar = conectarOneDriveAqui(
    () => {
      yaNoFalta();
      for (const uno of porQue) uno.remove();
    },
    { yaPidio: enElAlta.querySelector('.codigo-microsoft') !== null },
  );
  return con(nodo('div', 'conectar-onedrive'), ...porQue, conectar);
}

export function iniciarLigas(): void {
  varemo.alOnedrive(({ error = null }) => {
    acaboLaConexion(error);
    repintarOneDrive(error ? { texto: error, error: true } : { texto: CONECTADO });
  });
  varemo.alLlegarAplicacion(() => {
    repintarOneDrive();
    if (vistaActual === 'alta') revisarAlta();
  });
}
