// Los datos de los clientes en una cuenta personal: lo que la persona apaga y confirma, y el aviso que se
// lo vuelve a preguntar cada tres meses. No detiene nada.

import { alEntrarEn } from '../../../cimientos/marco/renderer/vistas.ts';
import { armarAviso } from '../../../cimientos/panel/renderer/avisos.ts';
import { noSeAbrio } from '../../../cimientos/piezas/renderer/botones/abrir.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import {
  noSePudo,
  preguntaDe,
  preguntaEn,
} from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { ABRIR_PRIVACIDAD, YA_LO_APAGUE } from '../comun/conexion.ts';
import type { ClientDataView } from '../comun/privacidad.ts';
import { yaNoSePide } from './conexion.ts';

const AVISO = 'aviso-datos';
const NO_SE_GUARDO = 'No se pudo guardar; intenta otra vez.';
const A_MANO = 'No se pudo abrir tu navegador: entra a claude.ai › Configuración › Privacidad.';
const HACE_TRES_MESES =
  'Hace tres meses confirmaste que lo apagaste, y Varemo no lo puede revisar solo: si alguien lo volvió a prender, Anthropic entrena con los datos de tus clientes. Puedes seguir trabajando sin contestar.';

async function abrir(desde: HTMLButtonElement): Promise<void> {
  if ((await varemo.abrirPrivacidad().catch(() => false)) === false) noSeAbrio(desde, A_MANO);
}

/** El renglón de «Tu cuenta de Claude»; `alConfirmar` la vuelve a pintar. */
export function filaDatosClientes(
  { estado, texto }: ClientDataView,
  alConfirmar: () => unknown,
): HTMLElement {
  const fila = con(
    nodo('div', 'conexion-datos-fila'),
    nodo('strong', '', 'Los datos de tus clientes'),
    nodo('p', 'nota', texto),
  );
  if (estado === 'empresa') return fila;
  const falta = estado === 'sin_confirmar';
  const mensaje = nodo('p', 'mensaje-campo es-error');
  mensaje.role = 'status';
  const suyo = boton(falta ? 'boton-acento' : 'boton-vidrio', ABRIR_PRIVACIDAD, async () => {
    if (suyo.textContent === ABRIR_PRIVACIDAD) {
      if (falta) ponerTexto(suyo, YA_LO_APAGUE);
      return abrir(suyo);
    }
    suyo.disabled = true;
    try {
      await varemo.confirmarPrivacidad();
      await alConfirmar();
      await revisarAvisoDatos();
      if (falta) yaNoSePide();
    } catch {
      suyo.disabled = false;
      ponerTexto(mensaje, NO_SE_GUARDO);
    }
  });
  return con(fila, mensaje, con(nodo('div', 'bloque-botones'), suyo));
}

async function sigueApagado(): Promise<void> {
  try {
    await varemo.confirmarPrivacidad();
  } catch {
    throw noSePudo(NO_SE_GUARDO);
  }
  await revisarAvisoDatos();
}

function armar(): void {
  const sigue = boton('boton-acento', 'Sigue apagado', () =>
    preguntaEn($(`#cuerpo-${AVISO}`)!, preguntaDe('sigueApagado'), sigueApagado, {
      reemplaza: botones,
    }),
  );
  const ver = boton('boton-vidrio', ABRIR_PRIVACIDAD, () => abrir(ver));
  const botones = con(nodo('div', 'aviso-botones'), ver, sigue);
  armarAviso(
    AVISO,
    'candado',
    '¿Sigue apagado “Ayudar a mejorar Claude”?',
    nodo('p', '', HACE_TRES_MESES),
    botones,
  );
}

let armado = false;

export async function revisarAvisoDatos(): Promise<void> {
  const vista = await varemo.cuentaClaude().catch(() => null);
  const toca = vista !== null && !('error' in vista) && vista.datos?.recordar === true;
  if (toca && !armado) armar();
  armado ||= toca;
  ponerOculto($(`#${AVISO}`)!, !toca);
}

export const iniciarAvisoDatos = (): void =>
  alEntrarEn('asistente', () => void revisarAvisoDatos());
