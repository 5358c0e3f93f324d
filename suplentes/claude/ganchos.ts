// Los ganchos del plugin: programas que se corren antes de usar una herramienta y al acabar un paso.
import { spawn } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { FALLA } from './ambiente.ts';

interface Gancho {
  matcher?: string;
  hooks: { command: string }[];
}

export interface RespuestaDeGancho {
  permissionDecision?: string;
  permissionDecisionReason?: string;
  updatedInput?: Record<string, unknown>;
  additionalContext?: string;
}

// De lo que dice un gancho, Claude Code lee hasta aquí; de algo más largo, sólo su principio.
const TOPE = 10_000;
const PRINCIPIO = 2000;
// Con este código, un gancho detiene a la herramienta aunque no diga nada.
const BLOQUEA = 2;
const NEGADO = JSON.stringify({
  hookSpecificOutput: { permissionDecision: 'deny', permissionDecisionReason: 'Hook blocked.' },
});

function correr(orden: string, plugin: string, entrada: object): Promise<string> {
  return new Promise(contestar => {
    const hijo = spawn('/bin/sh', ['-c', orden], {
      env: { ...process.env, CLAUDE_PLUGIN_ROOT: plugin },
      stdio: ['pipe', 'pipe', 'pipe'],
    });
    const partes: Buffer[] = [];
    const quejas: Buffer[] = [];
    hijo.stdout.on('data', (parte: Buffer) => partes.push(parte));
    hijo.stderr.on('data', (parte: Buffer) => quejas.push(parte));
    hijo.on('error', error => {
      process.stderr.write(`Un gancho no abrió: ${error.message}\n`);
      contestar('');
    });
    hijo.on('close', (codigo, senal) => {
      if (codigo !== 0 && codigo !== BLOQUEA)
        process.stderr.write(`Un gancho acabó con ${senal ?? codigo}: ${Buffer.concat(quejas)}\n`);
      contestar(codigo === BLOQUEA ? NEGADO : Buffer.concat(partes).toString('utf8'));
    });
    hijo.stdin.on('error', () => {});
    hijo.stdin.end(JSON.stringify(entrada));
  });
}

export function leerGanchos(plugin: string) {
  let ganchos: Record<string, Gancho[]> = {};
  try {
    if (FALLA !== 'sin_ganchos')
      ganchos = JSON.parse(readFileSync(join(plugin, 'hooks', 'hooks.json'), 'utf8')).hooks;
  } catch {
    // Un plugin puede no traer ganchos.
  }
  return async (evento: string, datos: { tool_name?: string } & Record<string, unknown>) => {
    const respuestas: RespuestaDeGancho[] = [];
    for (const { matcher, hooks } of ganchos[evento] ?? []) {
      if (matcher && !new RegExp(`^(?:${matcher})$`).test(datos.tool_name ?? '')) continue;
      for (const { command } of hooks) {
        const salida = await correr(command, plugin, {
          hook_event_name: evento,
          cwd: process.cwd(),
          ...datos,
        });
        try {
          const respuesta: RespuestaDeGancho = JSON.parse(salida).hookSpecificOutput;
          const { additionalContext: dicho = '' } = respuesta;
          respuestas.push({
            ...respuesta,
            additionalContext: dicho.length > TOPE ? dicho.slice(0, PRINCIPIO) : dicho,
          });
        } catch {
          // No dijo nada.
        }
      }
    }
    return respuestas;
  };
}
