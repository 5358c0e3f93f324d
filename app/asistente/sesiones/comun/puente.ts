// Lo que la página pide a la sesión de una auditoría, y lo que la de la pantalla le cuenta.
import { avisa, pide, pideDe } from '../../../cimientos/puente/comun/tabla.ts';
import type { EnLaCaja, FinDeSesion, SessionEvent } from './eventos.ts';
import type {
  AntesDeCambiar,
  ChatGuardado,
  Conversacion,
  Escrito,
  MensajePorMandar,
  RespuestaDeEnvio,
} from './registros.ts';

export const sesiones = {
  /** Si falla, es por la carpeta de la auditoría, y lo dice en una frase. */
  abrirSesion: pideDe<() => false | Conversacion>('sesion:abrir'),
  antesDeCambiar: pide<(destino?: string | null) => AntesDeCambiar>('auditoria:antes'),
  enviar: pideDe<(mensaje: string | MensajePorMandar) => RespuestaDeEnvio>('sesion:enviar'),
  quitarEspera: pideDe<(id: string) => { quitado: boolean }>('sesion:quitar-espera'),
  /** `corta`: detrás viene el mensaje por el que se interrumpe, y va antes que los que esperan. `siNoOye`: sólo si se colgó. */
  detener: pideDe<(como: { corta: boolean; siNoOye?: boolean }) => boolean>('sesion:detener'),
  chatGuardado: pideDe<() => ChatGuardado | null>('chat:guardado'),
  /** Lo que la persona dejó en la caja de esa auditoría, sin mandar. */
  loEscrito: pideDe<() => EnLaCaja | null>('chat:escrito'),
  guardarEscrito: pide<(escrito: Escrito) => boolean>('chat:guardar-escrito', { callada: true }),
  /** Una por cada tarjeta a la vista: con muchas, la bitácora ya no diría nada más. */
  anotarTarjeta: pideDe<(id: string) => boolean>('chat:tarjeta', { callada: true }),
  detenerParaCambiar: pideDe<() => true>('auditoria:detener'),
  elegirArchivos: pide<() => string[]>('chat:elegir'),
  alEvento: avisa<SessionEvent | FinDeSesion>('sesion:evento'),
  alEsperandoSesion: avisa('sesion:esperando'),
};
