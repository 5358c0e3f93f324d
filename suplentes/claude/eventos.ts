// Los renglones que escribe una sesión.
import { randomBytes } from 'node:crypto';
import { USO } from './cuenta.ts';

export interface UsoDeHerramienta {
  id: string;
  name: string;
  input: Record<string, unknown>;
}

export const nuevaId = (que: string) => `${que}_${randomBytes(9).toString('hex')}`;

export function escribir(evento: object): void {
  process.stdout.write(`${JSON.stringify(evento)}\n`);
}

export const pedazo = (event: object) =>
  escribir({ type: 'stream_event', parent_tool_use_id: null, event });

let contexto = 12_000;

export function mensaje(content: object[], padre: string | null = null, model = 'suplente'): void {
  contexto += 400;
  escribir({
    type: 'assistant',
    parent_tool_use_id: padre,
    message: {
      role: 'assistant',
      model,
      content,
      usage: {
        input_tokens: 400,
        cache_creation_input_tokens: 0,
        cache_read_input_tokens: contexto,
        output_tokens: 120,
      },
    },
  });
}

export const resultadoDe = (
  uso: UsoDeHerramienta,
  texto: string,
  { error = false, padre = null as string | null, tarea = null as string | null } = {},
) =>
  escribir({
    type: 'user',
    parent_tool_use_id: padre,
    message: {
      role: 'user',
      content: [
        {
          type: 'tool_result',
          tool_use_id: uso.id,
          content: texto,
          ...(error && { is_error: true }),
        },
      ],
    },
    ...(tarea && { tool_use_result: { task: { id: tarea } } }),
  });

export const sistema = (subtype: string, datos: object = {}) =>
  escribir({ type: 'system', subtype, ...datos });

export const finDelTurno = (texto: string, error = false) =>
  escribir({
    type: 'result',
    subtype: error ? 'error_during_execution' : 'success',
    is_error: error,
    result: texto,
    modelUsage: { suplente: { contextWindow: 200_000 } },
  });

export const limites = (semana = USO.semana) => {
  const ahora = Math.round(Date.now() / 1000);
  escribir({
    type: 'rate_limit_event',
    rate_limit_info: {
      unifiedWindows: {
        seven_day: { utilization: semana, resetsAt: ahora + USO.cadaSemana },
        five_hour: { utilization: USO.cinco, resetsAt: ahora + USO.cadaCinco },
      },
    },
  });
};
