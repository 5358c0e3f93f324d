// Lo que Claude Code escribe, renglón por renglón, y cómo leerlo. Viene de fuera y trae más de lo
// que aquí se nombra: quien lo lee toma lo suyo y deja pasar lo demás sin tocarlo.

import { esRegistro, registros } from '../../../cimientos/nucleo/comun/formas.ts';

/** Un texto con los archivos que van con él. */
export interface EnLaCaja {
  texto: string;
  /** Sus rutas. */
  archivos: string[];
}

/** Un asistente que trabaja aparte. */
export interface Agente {
  id: string;
  /** La llamada que lo lanzó, si se sabe. */
  uso: string | null;
  descripcion: string;
  desde: number;
}

/** Un bloque de un mensaje: texto, uso de una herramienta o su resultado. */
export interface Bloque {
  type?: string;
  text?: string;
  id?: string;
  name?: string;
  input?: Record<string, unknown>;
  tool_use_id?: string;
  content?: unknown;
  is_error?: boolean;
  [otro: string]: unknown;
}

export interface SessionEvent {
  type: string;
  subtype?: string;
  /** La llamada que lanzó al agente de quien es el evento; sin ella, es de la conversación. */
  parent_tool_use_id?: string | null;
  session_id?: string;
  message?: { content?: unknown; model?: string; usage?: Record<string, unknown> };
  /** Cuándo llegó, para que al volver a pintarlo los minutos cuenten desde entonces. */
  varemo_t?: number;
  /** Los mensajes en espera que el asistente ya leyó. */
  varemo_leidos?: string[];
  /** Los que seguían en espera al acabar el turno y se mandaron en uno nuevo. */
  varemo_soltados?: string[];
  /** Los que seguían en espera y regresan a la persona: ahora nadie los puede leer. */
  varemo_devueltos?: string[];
  /** Qué pasó, en palabras llanas, cuando Claude no pudo contestar. */
  varemo_aviso?: string;
  /** Lo que se le dijo al asistente como si la persona lo escribiera. */
  varemo_dicho?: EnLaCaja & { nota?: string };
  /** Los agentes que se detuvieron sin que nadie lo pidiera. */
  varemo_detenidos?: Agente[];
  /** Por qué no se está guardando lo que se platica; null si ya se guardó. */
  varemo_sin_guardar?: string | null;
  [otro: string]: unknown;
}

/** El evento propio con que acaba una sesión. */
export interface FinDeSesion extends SessionEvent {
  type: 'varemo_fin';
  codigo?: number | null;
  errores?: string;
}

/** El evento de un renglón, o null si el renglón no trae ninguno. */
export function leerEvento(renglon: string): SessionEvent | null {
  try {
    const valor: unknown = JSON.parse(renglon);
    return esRegistro(valor) ? (valor as SessionEvent) : null;
  } catch {
    return null;
  }
}

export const deAgente = (ev: SessionEvent): boolean => Boolean(ev.parent_tool_use_id);

export const bloques = (ev: SessionEvent): Bloque[] => registros(ev.message?.content);

export const herramientas = (ev: SessionEvent): Bloque[] =>
  ev.type === 'assistant' ? bloques(ev).filter(b => b.type === 'tool_use') : [];

export const resultados = (ev: SessionEvent): Bloque[] =>
  ev.type === 'user' ? bloques(ev).filter(b => b.type === 'tool_result') : [];

const textos = (lista: Bloque[]): string[] =>
  lista.map(b => b.text).filter((t): t is string => typeof t === 'string');

export const textoDelResultado = (resultado: Bloque): string =>
  typeof resultado.content === 'string'
    ? resultado.content
    : textos(registros(resultado.content)).join('\n');

/** Las herramientas que dejan una tarjeta con botones en el chat. */
export const dejaTarjeta = (nombre = ''): boolean =>
  /(^|__)(preguntar|proponer_ficha)$/.test(nombre);

export const LANZAN_AGENTE: ReadonlySet<string> = new Set(['Agent', 'Task']);

const FINALES = new Set(['completed', 'failed', 'killed', 'stopped']);

/** El aviso dice que esa tarea de fondo ya acabó. */
export const acabaTarea = (ev: SessionEvent): boolean =>
  ev.subtype === 'task_notification' ||
  (esRegistro(ev.patch) && FINALES.has(String(ev.patch.status)));
