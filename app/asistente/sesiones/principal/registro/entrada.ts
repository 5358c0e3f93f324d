// Lo que el registro sabe de la sesión de una auditoría.

import { Notas } from '../../../chat/comun/notas.ts';
import type { Falla } from '../../comun/fallas.ts';
import type { MensajeEnEspera } from '../mensajes/espera.ts';
import type { Sesion } from '../proceso/sesion.ts';
import { Agentes, type AlSeguir } from './agentes.ts';
import { Retomar } from './retomar.ts';

/** Lo que el registro usa de una sesión. */
export type SesionDeRegistro = Pick<
  Sesion,
  'abrir' | 'enviar' | 'detener' | 'cerrar' | 'matar' | 'escucha' | 'espera'
> &
  Partial<Pick<Sesion, 'compact' | 'sorda'>>;

export interface SessionEntry {
  readonly trabajo: string;
  /** Cuándo se abrió, en milisegundos. */
  readonly desde: number;
  /** Ninguna mientras se arma. */
  sesion: SesionDeRegistro | null;
  /** Está en un turno, o se abrió para empezarlo. */
  ocupada: boolean;
  /** Ya se le dijo algo. */
  oyo: boolean;
  /** Por qué Claude no contestó en este turno. */
  falla: Falla | null;
  /** Se le mandó algo que corta lo que hace: el turno que acaba así sigue en otro. */
  urge: boolean;
  /** Se interrumpió por un mensaje que todavía no llega: va antes que los que esperan. */
  cede: boolean;
  /** Cuántos mensajes le van a llegar: todavía se copian sus archivos. */
  porLlegar: number;
  /** Se cumple cuando ya le llegó el último de ésos. */
  llegando: Promise<unknown>;
  /** Los que trabajan aparte. */
  readonly agentes: Agentes;
  ultimoPasoAgente: number;
  /** Se pidió cerrarla, o ya acabó. */
  cerrando: boolean;
  readonly retomar: Retomar;
  /** Las llamadas que dejan tarjetas y todavía no dicen cuáles. */
  readonly preguntas: Set<string>;
  /** Lo que la persona escribió mientras trabaja y no ha leído, en orden. */
  readonly espera: Map<string, MensajeEnEspera>;
  /** Su proceso acabó: lo que sigue en espera ya no lo lee. */
  salio: boolean;
  /** Lo que leyó justo antes de acabar, sin que otro evento lo contara. */
  leidosAlFinal: string[];
  readonly notas: Notas;
  /** Se cumple cuando ya oye, o se vio que no abre. */
  readonly armada: Promise<void>;
  readonly yaSeArmo: () => void;
  /** Se cumple cuando la sesión acabó. */
  readonly termino: Promise<void>;
  readonly listo: () => void;
}

export function nuevaEntrada(
  trabajo: string,
  ocupada: boolean,
  al: AlSeguir & { alBurbuja(texto: string): void },
): SessionEntry {
  let yaSeArmo = () => {};
  const armada = new Promise<void>(cumplir => {
    yaSeArmo = cumplir;
  });
  let listo = () => {};
  const termino = new Promise<void>(cumplir => {
    listo = cumplir;
  });
  return {
    trabajo,
    desde: Date.now(),
    sesion: null,
    ocupada,
    oyo: false,
    falla: null,
    urge: false,
    cede: false,
    porLlegar: 0,
    llegando: Promise.resolve(),
    agentes: new Agentes(al),
    ultimoPasoAgente: 0,
    cerrando: false,
    retomar: new Retomar(),
    preguntas: new Set(),
    espera: new Map(),
    salio: false,
    leidosAlFinal: [],
    notas: new Notas(al),
    armada,
    yaSeArmo,
    termino,
    listo,
  };
}

/** Está en un turno, tiene agentes trabajando aparte o algo le va a llegar: es lo que la persona ve. */
export const seVeTrabajar = (entrada: SessionEntry | null | undefined): boolean =>
  Boolean(
    entrada &&
      !entrada.cerrando &&
      (entrada.ocupada || entrada.agentes.corren || entrada.porLlegar > 0),
  );

/** También si quizá va a leer lo que trajo un agente, aunque se vea libre: no se cierra. */
export const trabaja = (entrada: SessionEntry | null | undefined): boolean =>
  seVeTrabajar(entrada) || Boolean(entrada?.agentes.vaALeer && !entrada.cerrando);
