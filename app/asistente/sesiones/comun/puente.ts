// Lo que la página pide a la sesión de la auditoría en pantalla, y lo que ella le cuenta.
import { avisa, pide } from '../../../cimientos/puente/comun/tabla.ts';
import type { FinDeSesion, SessionEvent } from './eventos.ts';
import type {
  AntesDeCambiar,
  ChatGuardado,
  Conversacion,
  EnLaCaja,
  Escrito,
  MensajePorMandar,
  RespuestaDeEnvio,
} from './registros.ts';

export const sesiones = {
  /** Si falla, es por la carpeta de la auditoría, y lo dice en una frase. */
  abrirSesion: pide<() => false | Conversacion>('sesion:abrir'),
  antesDeCambiar: pide<(destino?: string | null) => AntesDeCambiar>('auditoria:antes'),
  enviar: pide<(mensaje: string | MensajePorMandar) => RespuestaDeEnvio>('sesion:enviar'),
  quitarEspera: pide<(id: string) => { quitado: boolean }>('sesion:quitar-espera'),
  detener: pide<() => boolean>('sesion:detener'),
  chatGuardado: pide<() => ChatGuardado | null>('chat:guardado'),
  /** Lo que la persona dejó en la caja de esa auditoría, sin mandar. */
  loEscrito: pide<(trabajo: string) => EnLaCaja | null>('chat:escrito'),
  guardarEscrito: pide<(escrito: Escrito) => boolean>('chat:guardar-escrito', { callada: true }),
  anotarTarjeta: pide<(id: string) => boolean>('chat:tarjeta'),
  detenerParaCambiar: pide<() => true>('auditoria:detener'),
  elegirArchivos: pide<() => string[]>('chat:elegir'),
  alEvento: avisa<SessionEvent | FinDeSesion>('sesion:evento'),
  alEsperandoSesion: avisa('sesion:esperando'),
};
