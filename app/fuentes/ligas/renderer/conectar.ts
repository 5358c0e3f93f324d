// «Conectar ahora»: esta compu entra al OneDrive del despacho con un código que pide Microsoft.
//
//   con(tarjeta, conectarOneDriveAqui(() => revisarAlta()));

import { noSeAbrio } from '../../../cimientos/piezas/renderer/botones/abrir.ts';
import { botonCopiar } from '../../../cimientos/piezas/renderer/botones/copiar.ts';
import { botonesJuntos, ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { CodigoDeMicrosoft } from '../comun/registros.ts';
import { textoCodigo } from '../comun/textos.ts';

export const CONECTADO = 'Listo: OneDrive conectado, sólo lectura.';
const SIN_CODIGO = { error: 'No se pudo pedir el código: intenta otra vez.' };

/** Cómo acabó una conexión: sin `error`, la compu ya está conectada. */
type AlAcabar = (error: string | null) => void;

/** Las cajas que esperan a que acabe, mientras sigan en la página. */
const esperan = new Map<HTMLElement, AlAcabar>();

export function acaboLaConexion(error: string | null): void {
  for (const [caja, alAcabar] of [...esperan]) {
    if (caja.isConnected) alAcabar(error);
    else esperan.delete(caja);
  }
}

/** Pide el código con ese botón, que mientras tanto no se puede picar otra vez. */
export async function pedirCodigo(
  deQuien: HTMLButtonElement,
): Promise<CodigoDeMicrosoft | { error: string }> {
  deQuien.disabled = true;
  deQuien.textContent = 'Pidiendo el código…';
  return (await varemo.onedriveConectar().catch(() => null)) ?? SIN_CODIGO;
}

/** El código en grande, con su página y para copiarlo. */
export function conCodigo(codigo: CodigoDeMicrosoft): HTMLElement {
  const { pagina } = codigo;
  const abrir = boton('boton-acento', 'Abrir la página', async () => {
    if (await varemo.onedrivePagina(pagina).catch(() => false)) return;
    const aMano = pagina.replace('https://', '');
    noSeAbrio(abrir, `No se pudo abrir tu navegador: entra a ${aMano} y escribe ahí el código.`);
  });
  return con(
    nodo('div', 'codigo-microsoft'),
    nodo('p', 'nota', textoCodigo(codigo)),
    nodo('p', 'codigo-grande tal-cual', codigo.codigo),
    botonesJuntos('bloque-botones', botonCopiar(codigo.codigo, 'Copiar el código'), abrir),
  );
}

/** `yaPidio`: a quien dejó su código en otra pantalla se le enseña otra vez, sin que lo pida. */
export function conectarOneDriveAqui(
  alListo?: () => unknown,
  { yaPidio = false } = {},
): HTMLElement {
  const caja = nodo('div', 'conectar-onedrive');

  function empezar(error: string | null): void {
    const mensaje = nodo('p', 'mensaje-campo es-error', error ?? '');
    mensaje.role = 'alert';
    ponerOculto(mensaje, !error);
    const conectar = boton('boton-acento', 'Conectar ahora', async () => {
      ponerOculto(mensaje, true);
      const codigo = await pedirCodigo(conectar);
      if ('error' in codigo) return empezar(codigo.error);
      const puesto = conCodigo(codigo);
      caja.replaceChildren(puesto);
      // Ocupa más que el botón: al pie de la pantalla no se vería con qué seguir.
      puesto.scrollIntoView({ block: 'nearest' });
    });
    caja.replaceChildren(conectar, mensaje);
  }

  esperan.set(caja, error => {
    if (error !== null) return empezar(error);
    esperan.delete(caja);
    caja.replaceChildren(nodo('p', 'nota', CONECTADO));
    alListo?.();
  });
  empezar(null);
  if (yaPidio) caja.querySelector('button')!.click();
  return caja;
}
