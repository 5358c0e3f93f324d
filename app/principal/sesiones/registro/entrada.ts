// Lo que el registro sabe de la sesión de una auditoría.
import { Notas } from '../../../comun/chat/notas.ts';
import type { SessionEvent } from '../../../comun/sesiones/eventos.ts';
import type { MensajeEnEspera } from '../mensajes/espera.ts';
import type { Sesion } from '../proceso/sesion.ts';
import { Retomar } from './retomar.ts';

/** Lo que el registro usa de una sesión. */
export type SesionDeRegistro = Pick<
  Sesion,
  'abrir' | 'enviar' | 'detener' | 'cerrar' | 'matar' | 'escucha' | 'espera'
>;

export interface SessionEntry {
  readonly trabajo: string;
  /** Ninguna mientras se arma. */
  sesion: SesionDeRegistro | null;
  /** Está en un turno. */
  ocupada: boolean;
  /** Cuántos agentes trabajan aparte. */
  aparte: number;
  ultimoPasoAgente: number;
  /** Se pidió cerrarla, o ya acabó. */
  cerrando: boolean;
  readonly retomar: Retomar;
  /** Las llamadas que dejan tarjetas y todavía no dicen cuáles. */
  readonly preguntas: Set<string>;
  /** Lo que la persona escribió mientras trabaja y no ha leído, en orden. */
  readonly espera: Map<string, MensajeEnEspera>;
  /** Lo que leyó justo antes de acabar, sin que otro evento lo contara. */
  leidosAlFinal: string[];
  readonly notas: Notas;
  /** Se cumple cuando la sesión acabó. */
  readonly termino: Promise<void>;
  readonly listo: () => void;
}

export function nuevaEntrada(
  trabajo: string,
  ocupada: boolean,
  alBurbuja: (texto: string) => void,
): SessionEntry {
  let listo = () => {};
  const termino = new Promise<void>(cumplir => {
    listo = cumplir;
  });
  return {
    trabajo,
    sesion: null,
    ocupada,
    aparte: 0,
    ultimoPasoAgente: 0,
    cerrando: false,
    retomar: new Retomar(),
    preguntas: new Set(),
    espera: new Map(),
    leidosAlFinal: [],
    notas: new Notas({ alBurbuja }),
    termino,
    listo,
  };
}

/** Está en un turno o tiene agentes trabajando aparte. */
export const trabaja = (entrada: SessionEntry | null | undefined): boolean =>
  Boolean(entrada && !entrada.cerrando && (entrada.ocupada || entrada.aparte > 0));

/** Cuántos agentes dice este evento que siguen vivos, o null si no habla de eso. */
export function agentesVivos(ev: SessionEvent): number | null {
  if (ev.type !== 'system' || ev.subtype !== 'background_tasks_changed') return null;
  if (!Array.isArray(ev.tasks)) return null;
  return ev.tasks.filter(t => t?.task_type === 'local_agent' && !t.ambient).length;
}
