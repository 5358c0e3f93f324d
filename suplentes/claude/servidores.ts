// Los servidores de herramientas que declara el plugin: se abren y se les habla como lo hace Claude
// Code, por el protocolo MCP. Se abren con la sesión.
import { spawn } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { createInterface } from 'node:readline';

interface Declarado {
  command: string;
  args?: string[];
  env?: Record<string, string>;
}

interface Respuesta {
  id?: number;
  result?: { content: { text?: string }[]; isError?: boolean; tools?: { name: string }[] };
  error?: { message: string };
}

type Pedir = (method: string, params: object) => Promise<NonNullable<Respuesta['result']>>;

function abrir({ command, args = [], env }: Declarado, plugin: string): Pedir {
  const enSuLugar = (texto: string) => texto.replace(/\$\{CLAUDE_PLUGIN_ROOT\}/g, () => plugin);
  const hijo = spawn(enSuLugar(command), args.map(enSuLugar), {
    env: { ...process.env, ...env, CLAUDE_PLUGIN_ROOT: plugin },
    stdio: ['pipe', 'pipe', 'ignore'],
  });
  const esperan = new Map<number, (respuesta: Respuesta) => void>();
  const soltar = () => {
    for (const contestar of esperan.values())
      contestar({ error: { message: 'Connection closed' } });
    esperan.clear();
  };
  hijo.on('error', soltar).on('close', soltar);
  hijo.stdin.on('error', () => {});
  createInterface({ input: hijo.stdout }).on('line', renglon => {
    const respuesta: Respuesta = JSON.parse(renglon);
    esperan.get(respuesta.id!)?.(respuesta);
    esperan.delete(respuesta.id!);
  });
  // Que un servidor abierto no detenga a la sesión que ya acabó.
  hijo.unref();
  for (const tubo of [hijo.stdin, hijo.stdout]) (tubo as unknown as { unref(): void }).unref();

  const decir = (mensaje: object) =>
    hijo.stdin.write(`${JSON.stringify({ jsonrpc: '2.0', ...mensaje })}\n`);
  let ultimo = 0;
  const pedir: Pedir = async (method, params) => {
    const id = ++ultimo;
    // Mientras contesta sí la detiene: puede que ya nadie le escriba.
    const sigue = setInterval(() => {}, 60_000);
    const { result, error } = await new Promise<Respuesta>(contestar => {
      esperan.set(id, contestar);
      decir({ id, method, params });
    }).finally(() => clearInterval(sigue));
    if (!result) throw new Error(error?.message ?? 'Sin respuesta.');
    return result;
  };
  const listo = pedir('initialize', {
    protocolVersion: '2025-11-25',
    capabilities: {},
    clientInfo: { name: 'suplente', version: '1' },
  }).then(() => decir({ method: 'notifications/initialized' }));
  return async (method, params) => {
    await listo;
    return pedir(method, params);
  };
}

export interface Conectado {
  name: string;
  status: 'connected' | 'failed';
  herramientas: string[];
}

function declarados(plugin: string): { name: string; mcpServers?: Record<string, Declarado> } {
  try {
    return JSON.parse(readFileSync(join(plugin, '.claude-plugin', 'plugin.json'), 'utf8'));
  } catch {
    return { name: '' };
  }
}

/** Todos se abren con la sesión; cada uno dice qué trae en ella. */
export function abrirServidores(plugin: string) {
  const { name, mcpServers = {} } = declarados(plugin);
  const abiertos = Object.entries(mcpServers).map(([cual, como]) => {
    const pedir = abrir(como, plugin);
    const prefijo = `mcp__plugin_${name}_${cual}__`;
    const conectado = pedir('tools/list', {}).then(
      ({ tools = [] }): Conectado => ({
        name: `plugin:${name}:${cual}`,
        status: 'connected',
        herramientas: tools.map(una => `${prefijo}${una.name}`),
      }),
      (): Conectado => ({ name: `plugin:${name}:${cual}`, status: 'failed', herramientas: [] }),
    );
    return { pedir, prefijo, conectado };
  });
  return {
    conectados: () => Promise.all(abiertos.map(({ conectado }) => conectado)),
    /** Llama a `mcp__plugin_varemo_herramientas__preguntar` y contesta su texto; un error lo lanza. */
    async llamar(herramienta: string, datos: Record<string, unknown>): Promise<string> {
      const suyo = abiertos.find(({ prefijo }) => herramienta.startsWith(prefijo));
      if (!suyo) throw new Error(`No such tool available: ${herramienta}`);
      const { content, isError } = await suyo.pedir('tools/call', {
        name: herramienta.split('__').at(-1),
        arguments: datos,
      });
      const texto = content.map(parte => parte.text ?? '').join('\n');
      if (isError) throw new Error(texto);
      return texto;
    },
  };
}
