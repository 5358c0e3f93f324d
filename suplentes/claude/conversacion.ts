// Una sesión: lee lo que le escriben, trabaja un turno a la vez y cuenta todo lo que hace.
import { randomUUID } from 'node:crypto';
import { appendFileSync, existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { createInterface } from 'node:readline';
import { textoDe } from '../../app/asistente/sesiones/comun/mensajes.ts';
import { Agentes, TERMINO } from './agentes.ts';
import { AUDITORIA, FALLA, OIDO, RITMO } from './ambiente.ts';
import type { Argumentos } from './argumentos.ts';
import { susHerramientas } from './caja.ts';
import { CONFIG, hayCuenta, versionDeHoy } from './cuenta.ts';
import {
  escribir,
  finCortado,
  finDelTurno,
  limites,
  mensaje,
  nuevaId,
  pedazo,
  resultadoDe,
  sistema,
} from './eventos.ts';
import { fallar, rendirse } from './fallas.ts';
import { leerGanchos } from './ganchos.ts';
import { crearHacer } from './herramientas.ts';
import type { Paso } from './paso.ts';
import { pasosPara, sinAvisos } from './reglas.ts';
import { abrirServidores } from './servidores.ts';

type Herramienta = Extract<Paso, { usa: string }>;

const AVISO =
  'En esta compu no está Claude Code: te contesta un suplente que sólo conoce unas cuantas respuestas.';
// Así empieza cada mensaje que entrega el gancho de la espera.
const ENTREGA = /La persona escribió mientras trabajabas[^\n]*:\n/;

/** Lo que hace antes de contestar, si se le pide por fuera. */
const DISTINTO: Readonly<Record<string, readonly Paso[]>> = {
  negada: [{ usa: 'WebFetch', con: { url: 'https://ejemplo.invalid' } }],
  aparte: [{ encarga: 'Revisar los contratos', pasos: [{ dice: 'Son tres contratos.' }] }],
};

/** A un gancho le llega completa la ruta de un archivo. */
const comoLoVe = (input: Record<string, unknown>) =>
  typeof input.file_path === 'string' ? { ...input, file_path: resolve(input.file_path) } : input;

/** Una sola vez en el chat de cada auditoría. */
function yaSePresento(): boolean {
  try {
    return readFileSync(join(AUDITORIA, '_control', 'chat.jsonl'), 'utf8').includes(AVISO);
  } catch {
    return false;
  }
}

export function conversar({ opciones }: Argumentos): void {
  const valor = (nombre: string) => opciones.get(nombre)?.[0];
  const sesion = valor('--session-id') ?? valor('--resume') ?? randomUUID();
  const seGuarda = !opciones.has('--no-session-persistence');
  const rastro = join(CONFIG, 'projects', process.cwd().replace(/[^A-Za-z0-9]/g, '-'));
  const plugin = valor('--plugin-dir') ?? '';
  const gancho = leerGanchos(plugin);

  const guardada = existsSync(join(rastro, `${sesion}.jsonl`)) && FALLA !== 'retomar';
  if (opciones.has('--resume') && !guardada) {
    const falta = `No conversation found with session ID: ${sesion}`;
    process.stderr.write(`${falta}\n`);
    finDelTurno('', {
      subtype: 'error_during_execution',
      is_error: true,
      num_turns: 0,
      result: undefined,
      errors: [falta],
    });
    process.exitCode = 1;
    return;
  }
  const servidores = abrirServidores(plugin);
  const hacer = crearHacer(servidores.llamar);
  const deInicio = { hook_name: 'SessionStart', hook_event: 'SessionStart' };
  const alAbrir = gancho('SessionStart', {
    source: opciones.has('--resume') ? 'resume' : 'startup',
  }).then(dichos => {
    const output = JSON.stringify(dichos);
    if (dichos.length > 0) sistema('hook_response', { ...deInicio, output, outcome: 'success' });
  });
  // Lo primero que escribe no es de ningún turno.
  escribir({ type: 'active_goal', value: null });
  escribir({ type: 'autocompact_state', value: { enabled: true } });

  /** De qué año es lo que hacía cuando la persona abrió otro; lo de después ya dice el suyo. */
  let deAntes: string | null = null;
  /** Lo que llegó y no ha leído. */
  let porLeer: string[] = [];
  let enTurno = false;
  let detenido = false;
  let sinEntrada = false;
  let presentado = yaSePresento() || opciones.has('--resume');
  const despertares = new Set<() => void>();

  const pausa = (ms: number) =>
    new Promise<void>(seguir => {
      const despertar = () => {
        clearTimeout(reloj);
        despertares.delete(despertar);
        seguir();
      };
      const reloj = setTimeout(despertar, ms);
      despertares.add(despertar);
    });
  const despertar = () => {
    for (const f of [...despertares]) f();
  };

  const agentes = new Agentes({
    hacer,
    pausa,
    alAcabar: aviso => recibir(aviso),
    alLanzar: tarea => {
      const casa = join(rastro, sesion);
      mkdirSync(casa, { recursive: true });
      writeFileSync(join(casa, `${nuevaId('tarea')}.txt`), tarea);
    },
  });

  function guardarDicho(type: 'user' | 'assistant', texto: string): void {
    if (!seGuarda) return;
    const content = type === 'user' ? texto : [{ type: 'text', text: texto }];
    mkdirSync(rastro, { recursive: true });
    appendFileSync(
      join(rastro, `${sesion}.jsonl`),
      `${JSON.stringify({ type, message: { role: type, content } })}\n`,
    );
  }

  function oir(texto: string, por: 'entrada' | 'gancho', fotos = 0): void {
    if (OIDO) appendFileSync(OIDO, `${JSON.stringify({ texto, por, fotos })}\n`);
    guardarDicho('user', texto);
  }

  /** Escribe un texto poco a poco; si lo cortan, deja lo que llevaba. */
  async function escribirTexto(texto: string): Promise<string> {
    pedazo({ type: 'content_block_start', content_block: { type: 'text' } });
    let llevaba = '';
    for (const text of texto.match(/\s*\S+/g) ?? []) {
      if (detenido) break;
      pedazo({ type: 'content_block_delta', delta: { type: 'text_delta', text } });
      llevaba += text;
      await pausa(RITMO);
    }
    // El bloque completo llega antes que su final.
    mensaje([{ type: 'text', text: llevaba || '…' }], {
      campos: detenido ? { aborted: true } : {},
    });
    pedazo({ type: 'content_block_stop' });
    return llevaba;
  }

  /** Usa una herramienta y, al acabar, lee lo que la persona haya escrito mientras. */
  async function usar(paso: Herramienta): Promise<Paso[]> {
    const { usa: name, con: pedido, tarea, luego, siFalla } = paso;
    const sinAno = name.startsWith('mcp__plugin_varemo_') && !pedido.ejercicio;
    const input = deAntes && sinAno ? { ...pedido, ejercicio: deAntes } : pedido;
    let siguen: readonly Paso[] = [];
    const uso = { id: nuevaId('uso'), name, input };
    pedazo({ type: 'content_block_start', content_block: { type: 'tool_use', name } });
    mensaje([{ type: 'tool_use', ...uso }]);
    pedazo({ type: 'message_delta', delta: { stop_reason: 'tool_use' } });
    // Su plan lo apunta junto con lo que hace: no es un paso aparte.
    if (name.startsWith('Task') && name !== 'TaskStop') {
      resultadoDe(uso, await hacer(name, input), tarea ? { tarea } : {});
      return [];
    }
    const permisos = await gancho('PreToolUse', { tool_name: name, tool_input: comoLoVe(input) });
    const con = permisos.find(p => p.updatedInput)?.updatedInput ?? input;
    const negado = permisos.find(p => p.permissionDecision === 'deny');
    await pausa(RITMO * 20);
    if (detenido) return [];
    if (negado) resultadoDe(uso, negado.permissionDecisionReason ?? 'No.', { error: true });
    else
      try {
        const dicho = await hacer(name, con);
        resultadoDe(uso, dicho);
        siguen = luego?.(dicho) ?? [];
      } catch (error) {
        const { message } = error as Error;
        resultadoDe(uso, message, { error: true });
        const suyo = sinAno && !deAntes && /es del (\d{4})\.$/.exec(message.trim())?.[1];
        if (suyo) deAntes = suyo;
        siguen = suyo ? [paso] : (siFalla?.(message) ?? []);
      }
    const dichos = (await gancho('PostToolBatch', { tool_calls: [uso] }))
      .flatMap(r => (r.additionalContext ?? '').split(ENTREGA))
      .map(texto => texto.trim())
      .filter(Boolean);
    for (const texto of dichos) oir(texto, 'gancho');
    // Lo que avisa la aplicación no es algo que contestar.
    const deLaPersona = dichos.filter(texto => !texto.startsWith('[Varemo]'));
    return [
      ...siguen,
      ...deLaPersona.flatMap(texto => [
        { dice: `Leí lo que escribiste: “${texto.slice(0, 200)}”.` },
        ...pasosPara(texto),
      ]),
    ];
  }

  async function dar(paso: Paso): Promise<Paso[]> {
    if ('encarga' in paso) {
      await agentes.lanzar(paso);
      return [];
    }
    if ('usa' in paso) {
      if (paso.nota) await escribirTexto(paso.nota);
      return detenido ? [] : usar(paso);
    }
    guardarDicho('assistant', await escribirTexto(paso.dice));
    pedazo({ type: 'message_delta', delta: { stop_reason: 'end_turn' } });
    return [];
  }

  const tomar = (): string[] => {
    const textos = porLeer;
    porLeer = [];
    return textos;
  };

  async function turno(): Promise<void> {
    enTurno = true;
    detenido = false;
    await alAbrir;
    const conectados = await servidores.conectados();
    sistema('init', {
      session_id: sesion,
      cwd: process.cwd(),
      model: valor('--model') ?? 'suplente',
      claude_code_version: versionDeHoy(),
      permissionMode: 'default',
      tools: [...susHerramientas(), ...conectados.flatMap(({ herramientas }) => herramientas)],
      mcp_servers: conectados.map(({ name, status }) => ({ name, status })),
      suplente: true,
    });
    const pasos: Paso[] = [];
    if (!presentado) pasos.push({ dice: AVISO });
    presentado = true;
    let ultimo = '';
    while (!detenido) {
      for (const texto of tomar()) {
        if (!hayCuenta()) {
          rendirse('cuenta');
          enTurno = false;
          return seguir();
        }
        if (await fallar(sinAvisos(texto), { pausa, detenido: () => detenido })) {
          enTurno = false;
          return seguir();
        }
        // Lo que trae un agente no lanza a otro.
        if (!texto.startsWith(TERMINO)) pasos.push(...(DISTINTO[FALLA ?? ''] ?? []));
        pasos.push(...pasosPara(texto));
      }
      const paso = pasos.shift();
      if (!paso) break;
      if ('dice' in paso) ultimo = paso.dice;
      pasos.unshift(...(await dar(paso)));
    }
    limites();
    if (detenido) finCortado();
    else {
      process.exitCode = 0;
      // Sólo cuenta lo que escribió la persona, aunque lo de un agente también empiece otro turno.
      const suyos = porLeer.filter(texto => !texto.startsWith(TERMINO));
      finDelTurno(ultimo, { queued_turn_count: suyos.length });
    }
    enTurno = false;
    seguir();
  }

  /** Empieza otro turno si hay qué leer; si ya nadie escribirá y no queda trabajo, acaba. */
  function seguir(): void {
    if (enTurno) return;
    if (porLeer.length > 0) void turno();
    else if (sinEntrada && agentes.vivos === 0) process.exit();
  }

  function recibir(texto: string): void {
    porLeer.push(texto);
    seguir();
  }

  function alRenglon(renglon: string): void {
    const dato = JSON.parse(renglon);
    if (dato.type === 'control_request') {
      escribir({
        type: 'control_response',
        response: { subtype: 'success', request_id: dato.request_id, response: {} },
      });
      if (dato.request?.subtype !== 'interrupt') return;
      detenido = true;
      agentes.matar();
      despertar();
    } else if (dato.type === 'user') {
      const { content } = dato.message;
      const texto = textoDe(content);
      const fotos = Array.isArray(content) ? content.filter(b => b.type === 'image').length : 0;
      oir(texto, 'entrada', fotos);
      // Lo urgente corta el turno, y se lee en el que sigue; lo que corre aparte sigue.
      if (dato.priority === 'now' && enTurno) {
        detenido = true;
        despertar();
      }
      recibir(texto);
    }
  }

  const entrada = createInterface({ input: process.stdin });
  entrada.on('line', alRenglon);
  entrada.on('close', () => {
    sinEntrada = true;
    seguir();
  });
}
