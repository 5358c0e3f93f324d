// Cómo va la plática de la auditoría en pantalla. Lo lee todo el chat; quien cambia algo lo hace con
// `cambiar`, y lo que depende de ello se repinta solo:
//
//   cambiar({ ocupado: true, inicioTurno: Date.now() });
//   alCambiarChat(pintarBoton);
//
// De aquí para arriba no se importa nada del chat, salvo sus vecinos: así ninguna pieza da la vuelta hasta sí misma.

import { sinAcceso } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { abierta } from '../../../cimientos/panel/renderer/visor.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { Registro } from '../comun/aparte.ts';
import type { TarjetaSobre } from '../comun/sobre.ts';

export type { TarjetaSobre } from '../comun/sobre.ts';

/** Un mensaje de la persona. */
export interface Mensaje {
  /** Lo que recibe el asistente. */
  texto: string;
  /** Lo que muestra su burbuja y queda en el chat guardado. */
  visible: string;
  /** Lo que la persona escribió: es lo que regresa a la caja si no se manda. */
  escrito: string;
  /** Las rutas de los archivos que van con él. */
  subir: readonly string[];
  sobre: TarjetaSobre | null;
}

export interface EstadoDelChat {
  /** La carpeta de trabajo de la auditoría en pantalla. */
  auditoria: Trabajo | null;
  /** Su sesión está abierta o abriéndose. */
  abierto: boolean;
  /** La sesión contesta: ya se puede escribir. */
  sesionLista: boolean;
  /** El asistente trabaja en un turno. */
  ocupado: boolean;
  inicioTurno: number | null;
  /** Se pidió detener el turno y todavía no acaba. */
  deteniendo: boolean;
  /** Lo que había en la caja cuando se dijo que no se detuvo: mientras siga igual, picar el botón lo vuelve a detener. */
  insisteCon: string | null;
  /** Se vuelven a pintar los eventos de una sesión que siguió por detrás. */
  retomando: boolean;
  /** La última respuesta del chat guardado, para no repetirla si la sesión la vuelve a decir. */
  ultimaRestaurada: string | null;
  /** Lo último que hizo el asistente, con su hora. */
  actividad: { texto: string; t: number } | null;
  /** La pone la caja para escribir. */
  sobre: TarjetaSobre | null;
}

const INICIAL: EstadoDelChat = {
  auditoria: null,
  abierto: false,
  sesionLista: false,
  ocupado: false,
  inicioTurno: null,
  deteniendo: false,
  insisteCon: null,
  retomando: false,
  ultimaRestaurada: null,
  actividad: null,
  sobre: null,
};

const actual = { ...INICIAL };
export const chat: Readonly<EstadoDelChat> = actual;

const oyentes: (() => void)[] = [];

/** Corre cada vez que cambia algo de `chat`, del plan del asistente o de sus agentes. */
export const alCambiarChat = (f: () => void): void => void oyentes.push(f);

export function avisarCambio(): void {
  for (const f of oyentes) f();
}

export function cambiar(cambios: Partial<EstadoDelChat>): void {
  const nuevo = Object.entries(cambios).some(
    ([campo, valor]) => actual[campo as keyof EstadoDelChat] !== valor,
  );
  if (!nuevo) return;
  Object.assign(actual, cambios);
  avisarCambio();
}

const alEmpezar: (() => void)[] = [];

/** Lo que se olvida al pasar a otra auditoría. */
export const alReiniciar = (f: () => void): void => void alEmpezar.push(f);

/** La plática empieza de cero, para otra auditoría. */
export function reiniciarEstado(): void {
  for (const f of alEmpezar) f();
  cambiar(INICIAL);
}

/** Los botones pueden pedirle algo al asistente. */
export const conectado = (): boolean => chat.abierto;

/** Los agentes que trabajan aparte en la sesión de esta auditoría. */
export const aparte = new Registro();

/** El último paso de cualquier agente; `encargo` es lo que se le pidió. */
export interface PasoDeAgente {
  texto: string;
  encargo: string;
  t: number;
}
export const agentes: { ultimoPaso: PasoDeAgente | null } = { ultimoPaso: null };

const SIGUE_EN_ELLO = 5 * 60_000;

/** La palabra de la cabeza mientras el asistente está libre. */
export function estadoLibre(
  ahora = Date.now(),
): 'Trabajando' | 'Listo' | 'Sin acceso' | 'Sin su carpeta' {
  // Una sesión que no avisa de sus agentes sólo deja ver sus pasos.
  const porSusPasos =
    !aparte.conAvisos && agentes.ultimoPaso && ahora - agentes.ultimoPaso.t < SIGUE_EN_ELLO;
  if (aparte.lista().length > 0 || porSusPasos) return 'Trabajando';
  if (sinAcceso) return 'Sin acceso';
  return abierta?.falla?.sinCarpeta ? 'Sin su carpeta' : 'Listo';
}

/** Lo que la caja para escribir le presta al resto del chat; lo pone `redactar.ts` con `ponerCaja`. */
export interface Caja {
  /** Qué haría el botón de enviar si se picara ahora. */
  queHace(): 'enviar' | 'detener' | 'nada';
  /** Todo lo que se mandaría ahora, para saber si cambió. */
  tiene(): string;
  /** Prende o apaga la caja y el clip; al prenderla, toma el foco. */
  habilitar(si: boolean): void;
  /** Los archivos que van con el siguiente mensaje. */
  archivos(): readonly string[];
  /** Agrega archivos a los que van con el siguiente mensaje. */
  subir(rutas: readonly string[]): void;
  /** Vuelve a poner la tarjeta de la que se platicaba. */
  platicarSobre(tarjeta: TarjetaSobre): void;
  /** Otra auditoría: sin archivos ni tarjeta. */
  vaciar(): void;
}

export let caja: Caja | null = null;

export function ponerCaja(nueva: Caja): void {
  caja = nueva;
}
