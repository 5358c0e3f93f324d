// Los renglones que escribe una sesión.
import { randomBytes } from 'node:crypto';
import { FALLA } from './ambiente.ts';
import { tomarNegadas } from './caja.ts';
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

interface DeMas {
  padre?: string | null;
  /** Los campos con que Claude Code dice qué falló, o que lo cortaron. */
  campos?: object;
  model?: string;
}

export function mensaje(
  content: object[],
  { padre = null, campos, model = 'suplente' }: DeMas = {},
): void {
  contexto += 400;
  const suyo = model === '<synthetic>';
  escribir({
    type: 'assistant',
    parent_tool_use_id: padre,
    message: {
      id: nuevaId('msg'),
      role: 'assistant',
      model,
      content,
      usage: {
        input_tokens: suyo ? 0 : 400,
        cache_creation_input_tokens: 0,
        cache_read_input_tokens: suyo ? 0 : contexto,
        output_tokens: suyo ? 0 : 120,
      },
    },
    ...campos,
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

/** `campos` dice cómo acabó, si no fue bien. Que `subtype` diga «success» no quiere decir nada. */
export const finDelTurno = (texto: string, campos: object = {}) =>
  escribir({
    type: 'result',
    subtype: 'success',
    is_error: false,
    num_turns: 1,
    terminal_reason: 'completed',
    result: texto,
    permission_denials: tomarNegadas(),
    modelUsage: { suplente: { contextWindow: 200_000 } },
    ...campos,
  });

/** El turno que alguien cortó también acaba como una falla, sin texto. */
export function finCortado(): void {
  escribir({
    type: 'user',
    parent_tool_use_id: null,
    message: { role: 'user', content: [{ type: 'text', text: '[Request interrupted by user]' }] },
  });
  finDelTurno('', {
    subtype: 'error_during_execution',
    is_error: true,
    terminal_reason: 'aborted_streaming',
    result: null,
  });
}

export const limites = (semana = USO.semana) => {
  const ahora = Math.round(Date.now() / 1000);
  escribir({
    type: 'rate_limit_event',
    rate_limit_info: {
      status: semana >= 1 ? 'rejected' : 'allowed',
      rateLimitType: 'seven_day',
      utilization: semana,
      resetsAt: ahora + USO.cadaSemana,
      ...(FALLA !== 'una_ventana' && {
        unifiedWindows: {
          seven_day: { utilization: semana, resetsAt: ahora + USO.cadaSemana },
          ...(USO.cinco !== null && {
            five_hour: { utilization: USO.cinco, resetsAt: ahora + USO.cadaCinco },
          }),
        },
      }),
    },
  });
};
