// Lo que cuenta una sesión inventada: para las fotos y las pruebas.
import type { SessionEvent } from './eventos.ts';
import type { Conversacion } from './registros.ts';

/** Una plática que apenas empieza. */
export const SESION_NUEVA = {
  ok: true,
  retomada: false,
  chat: [],
  preguntas: [],
  ocupada: false,
  aparte: 0,
  eventos: [],
  esperando: [],
  plan: { tareas: [], creando: [] },
  detenidos: [],
} satisfies Conversacion;

export const EMPIEZA: SessionEvent = { type: 'system', subtype: 'init' };
export const ACABA: SessionEvent = { type: 'result' };

export const dice = (text: string): SessionEvent => ({
  type: 'assistant',
  message: { content: [{ type: 'text', text }] },
});

/** El asistente usa una herramienta. */
export const usa = (name: string, input: object = {}, id = name): SessionEvent => ({
  type: 'assistant',
  message: { content: [{ type: 'tool_use', id, name, input }] },
});

export const resulta = (tool_use_id: string): SessionEvent => ({
  type: 'user',
  message: { content: [{ type: 'tool_result', tool_use_id }] },
});
