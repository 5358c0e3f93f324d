// Ninguna plática con el asistente empieza sin una cuenta que pueda recibir datos de clientes. El proceso
// principal lo vuelve a revisar: aquí se dice qué falta y con qué botón se arregla.

import { SIN_CONEXION } from '../../../asistente/chat/comun/enfila.ts';
import { ponerEstado } from '../../../asistente/chat/renderer/columna/cabeza.ts';
import { conectado } from '../../../asistente/chat/renderer/estado.ts';
import { agregar } from '../../../asistente/chat/renderer/mensajes/burbujas.ts';
import { irAlFinal } from '../../../asistente/chat/renderer/mensajes/lugar.ts';
import { habilitar } from '../../../asistente/chat/renderer/turno/turno.ts';
import { conectada, lista } from '../../../asistente/sesiones/comun/cuenta_lista.ts';
import { mostrar } from '../../../cimientos/marco/renderer/vistas.ts';
import type { Globo } from '../../../cimientos/piezas/renderer/botones/que_dice.ts';
import { pilaHojas } from '../../../cimientos/piezas/renderer/hojas/pila.ts';
import { $, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { entrarDeNuevo } from './conexion.ts';

/** No está conectada, falta confirmar que no entrena con datos de clientes o, en Windows, Linux no está listo. */
export type LoQueFalta = 'cuenta' | 'datos' | 'linux';

export const FALTA_DE_LA_CUENTA: Record<
  LoQueFalta,
  { texto: string; boton: string; estado: string }
> = {
  cuenta: {
    texto:
      'Para platicar con el asistente, conecta tu cuenta de Claude: es una sola vez. Lo demás (ver las copias, aprobar, “Así”) no la necesita.',
    boton: 'Conectar mi cuenta',
    estado: 'Sin cuenta',
  },
  datos: {
    texto:
      'Para platicar con el asistente falta una cosa, y es una sola vez: apaga “Ayudar a mejorar Claude”, para que Anthropic no entrene con los datos de tus clientes. Lo demás no la necesita.',
    boton: 'Ir a confirmarlo',
    estado: 'Te espera',
  },
  linux: {
    texto:
      'El asistente trabaja dentro de Linux, que todavía no está listo en esta compu. En cuanto lo esté, aquí platicamos.',
    boton: 'Ver qué falta',
    estado: SIN_CONEXION,
  },
};

/** Null si nada falta, o si no se puede saber: la sesión dirá qué pasa. */
export async function cuentaClaudeFalta(): Promise<LoQueFalta | null> {
  try {
    // Lo recordado contesta al momento; sólo antes de negar se le pregunta otra vez a Claude Code.
    const sabida = await varemo.cuentaClaude();
    if ('error' in sabida || (sabida.datos && sabida.datos.estado !== 'sin_confirmar')) return null;
    const e = await varemo.estado();
    if (!e) return null;
    // Sin Linux no se sabe si hay cuenta: pedirla sería decirle a quien la tiene que le falta.
    if (!e.instalado && e.linux === false) return 'linux';
    if (!conectada(e)) return 'cuenta';
    return lista(e, await varemo.privacidad()) ? null : 'datos';
  } catch {
    return null;
  }
}

/** A conectarla, sin nada que la tape. */
function irAConectarla(): void {
  pilaHojas.cerrarTodas();
  mostrar('conexion');
}

/** El botón que lleva a conectarla. */
export const botonConectarCuenta = (falta: LoQueFalta, ir = irAConectarla): HTMLElement =>
  con(
    nodo('div', 'bloque-botones pide-cuenta'),
    boton('boton-acento', FALTA_DE_LA_CUENTA[falta].boton, ir),
  );

/** El mismo, cuando Claude la rechazó a media plática. */
export const botonEntrarDeNuevo = (): HTMLElement =>
  botonConectarCuenta('cuenta', () => {
    pilaHojas.cerrarTodas();
    entrarDeNuevo();
  });

/** Lo que se puso en el chat para pedirla, y qué era. */
let pedida: HTMLElement | null = null;
let laQueFalta: LoQueFalta = 'cuenta';

/** A quien pica algo que espera al asistente también se le dice cómo se conecta. */
export function conComoSeConecta(globo?: Globo | null): Globo | null | undefined {
  if (globo?.estado !== SIN_CONEXION) return globo;
  if (pedida?.isConnected)
    return { ...globo, botones: [[FALTA_DE_LA_CUENTA[laQueFalta].boton, true, irAConectarla]] };
  // Mientras se conecta también se le puede escribir.
  const seLeEscribe = !conectado() && $('#entrada-chat:enabled') !== null;
  return seLeEscribe ? { ...globo, nota: 'Escríbele en el chat y se vuelve a abrir.' } : globo;
}

function pedirCuentaEnChat(falta: LoQueFalta): void {
  const { texto, estado } = FALTA_DE_LA_CUENTA[falta];
  ponerEstado(estado);
  habilitar(false);
  pedida?.remove();
  laQueFalta = falta;
  const botones = botonConectarCuenta(falta);
  const saludo = $('#saludo')!;
  // Con algo platicado, el saludo quedó muy arriba.
  if (saludo.nextElementSibling?.matches(':not(.espacio-final)')) {
    pedida = con(agregar('suya', texto), botones);
    irAlFinal();
    return;
  }
  saludo.textContent = texto;
  pedida = botones;
  saludo.append(botones);
}

/** Contesta si algo faltaba; el chat ya dice qué. */
export async function pedirLoQueFalte(): Promise<boolean> {
  const falta = await cuentaClaudeFalta();
  if (falta) pedirCuentaEnChat(falta);
  else pedida?.remove();
  return falta !== null;
}
