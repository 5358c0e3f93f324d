// Mata a la aplicación y al asistente en momentos al azar de una plática. Con PRUEBA_MUERTES=500 corre
// más largo que en la suite; con PRUEBA_SEMILLA repite una corrida.
import assert from 'node:assert/strict';
import { type ChildProcess, spawn, spawnSync } from 'node:child_process';
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { setTimeout as pausa } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { acabar } from '../../../cimientos/carpetas/principal/cuadernos.ts';
import { leerJsonYa } from '../../../cimientos/nucleo/principal/archivos.ts';
import { carpetaDeLaPersona } from '../../../cimientos/nucleo/principal/propia.ts';
import { nuevoId } from '../comun/espera.ts';
import type { EnLaCaja, SessionEvent } from '../comun/eventos.ts';
import type { Conversacion, RespuestaDeEnvio } from '../comun/registros.ts';
import { abrirAplicacion, armarCasa, type Casa, oido } from './de-prueba.ts';
import { ruta } from './mensajes/guardado.ts';
import type { Viva } from './registro/vivas.ts';

/**
 * Counts rounds of platicar, each ending in one kill. The default of 12 fits in a single
 * conversation.
 */
const MUERTES = Number(process.env.PRUEBA_MUERTES ?? 12);
// El chat guardado se poda: cada plática cabe entera en él.
const POR_PLATICA = 25;

/** El proceso principal, en uno aparte al que sí se puede matar. */
async function serAplicacion(casa: Casa): Promise<void> {
  // Events travel without an n, which is how the page tells them from answers to its requests.
  const { sesiones, canales, ver } = abrirAplicacion(casa, (_, ev) => process.send?.({ ev }));
  const atiende = {
    ...canales,
    async salir() {
      await sesiones.cerrarSesiones({ tope: 4000 });
      await acabar();
    },
  } as unknown as Record<string, (arg: unknown) => unknown>;
  // Requests are not queued: a slow one lets later ones overtake it, so each answer carries the n
  // of its request.
  process.on('message', async ({ n, que, arg }: { n: number; que: string; arg: unknown }) => {
    process.send?.({ n, r: await atiende[que]!(arg) });
  });
  await sesiones.terminarHuerfanas();
  ver(casa.trabajo);
  // Number 0 is reserved for this signal, since requests count from 1. It goes out after
  // terminarHuerfanas, so a page that awaits lista asks for nothing before that ends.
  process.send?.({ n: 0, r: 'lista' });
}

/** La página: lo que ve la persona mientras esa aplicación vive. */
class Pagina {
  readonly enEspera = new Map<string, string>();
  abierta = false;
  private muerta = false;
  /**
   * Who is waiting for each numbered answer. Entries are not removed; resolving an already settled
   * promise again does nothing.
   */
  private readonly preguntas = new Map<number, (r: unknown) => void>();
  private n = 0;
  readonly proceso: ChildProcess;
  readonly lista: Promise<unknown>;

  constructor(casa: Casa) {
    // Node's test runner sets NODE_TEST_CONTEXT in the processes it starts; the application
    // launched here must not inherit it. PRUEBA_CASA makes this same module act as the application
    // instead of declaring the test.
    const { NODE_TEST_CONTEXT: _, ...env } = process.env;
    this.proceso = spawn(process.execPath, [fileURLToPath(import.meta.url)], {
      env: { ...env, PRUEBA_CASA: JSON.stringify(casa) },
      stdio: ['ignore', 'inherit', 'inherit', 'ipc'],
    });
    this.lista = new Promise(listo => this.preguntas.set(0, listo));
    this.proceso.on('message', (m: { n?: number; r?: unknown; ev?: SessionEvent }) => {
      if (m.n === undefined) this.alEvento(m.ev);
      else this.preguntas.get(m.n)?.(m.r);
    });
    // Releases whoever still awaits an answer. Without this, a kill in the middle of a request
    // would hang the whole conversation.
    this.proceso.on('exit', () => {
      this.muerta = true;
      for (const contestar of this.preguntas.values()) contestar(undefined);
    });
  }

  /** Sin respuesta (undefined) es que la aplicación murió antes de darla. */
  pedir<T>(que: string, arg?: unknown): Promise<T | undefined> {
    if (this.muerta) return Promise.resolve(undefined);
    const n = ++this.n;
    return new Promise(contestar => {
      this.preguntas.set(n, contestar as (r: unknown) => void);
      this.proceso.send({ n, que, arg }, error => error && contestar(undefined));
    });
  }

  /**
   * A new page knows nothing of earlier waits; it recovers them from esperando. Both a refusal and
   * a dead application leave it closed.
   */
  async abrir(): Promise<void> {
    const conversacion = await this.pedir<Conversacion | false>('abrirSesion');
    this.abierta = Boolean(conversacion);
    if (!conversacion) return;
    for (const { id, visible } of conversacion.esperando) this.enEspera.set(id, visible);
  }

  private alEvento(ev?: SessionEvent): void {
    for (const id of [...(ev?.varemo_leidos ?? []), ...(ev?.varemo_soltados ?? [])])
      this.enEspera.delete(id);
    if (ev?.type !== 'varemo_fin') return;
    this.abierta = false;
    this.enEspera.clear();
  }
}

/** Números que parecen al azar y se pueden repetir. */
function azar(semilla: number): () => number {
  let s = semilla;
  return () => {
    // Math.imul keeps the low 32 bits and >>> 0 makes them unsigned, so the result is at least 0
    // and below 1. From seed 0 the first number is 1013904223 / 2^32, about 0.236.
    s = (Math.imul(s, 1664525) + 1013904223) >>> 0;
    return s / 2 ** 32;
  };
}

/** Los que siguen corriendo algo de esta casa; los números de los demás ya son de otros. */
function vivos(pids: ReadonlySet<number>, { raiz }: Casa): number[] {
  // Matching the house's path in the command line as well as the pid rules out a number the system
  // has since given to another process.
  const { stdout } = spawnSync('ps', ['-eo', 'pid=,command='], { encoding: 'utf8' });
  return stdout
    .split('\n')
    .filter(renglon => renglon.includes(raiz))
    .map(renglon => Number.parseInt(renglon, 10))
    .filter(pid => pids.has(pid));
}

/** Las carpetas temporales de las sesiones de esta casa. */
function temporalesDe({ raiz }: Casa): string[] {
  const todas = carpetaDeLaPersona('/tmp');
  return readdirSync(todas).filter(nombre => {
    // The parent folder is shared between houses, so ownership comes from the datos path in
    // dueno.json; a folder without a readable one is not counted.
    const dueno = leerJsonYa(join(todas, nombre, 'dueno.json')) as { datos?: string } | null;
    return dueno?.datos === join(raiz, 'datos');
  });
}

async function platicar(casa: Casa, semilla: number, cuantas: number): Promise<void> {
  // The seed repeats the draws, but process timing still varies, and with it which branch a round
  // takes.
  const tira = azar(semilla);
  const aceptados = new Set<string>();
  const corridas = new Set<number>();
  let escritos = 0;

  // Adds up every assistant pid seen, because the final check must cover those no longer listed in
  // sesiones_vivas.json.
  const anotarVivas = () => {
    const vivas = (leerJsonYa(join(casa.raiz, 'datos', 'sesiones_vivas.json')) ?? []) as Viva[];
    for (const { pid } of vivas) corridas.add(pid);
    return vivas[0]?.pid;
  };

  async function escribir(pagina: Pagina): Promise<void> {
    const texto = `Mensaje ${++escritos}: ¿cómo vamos?`;
    const esperar = tira() < 0.7 ? nuevoId() : undefined;
    // Noted before sending, because the event saying it was read can arrive ahead of the answer;
    // noted afterwards, the id would linger.
    if (esperar) pagina.enEspera.set(esperar, texto);
    const r = await pagina.pedir<RespuestaDeEnvio>('enviar', { texto, visible: texto, esperar });
    // The application died before answering, so nobody knows whether the message was taken. It is
    // not required to survive, though it still may not appear twice.
    if (r === undefined) return;
    if (r !== false) aceptados.add(texto);
    // Object() wraps an answer that is a plain value such as true, on which "in" would throw.
    if (esperar && (r === false || 'nativo' in Object(r))) pagina.enEspera.delete(esperar);
  }

  async function quitarUno(pagina: Pagina): Promise<void> {
    const [id] = pagina.enEspera.keys();
    if (!id) return;
    const r = await pagina.pedir<{ quitado: boolean }>('quitarEspera', id);
    if (r?.quitado) pagina.enEspera.delete(id);
  }

  async function abrirAplicacionNueva(): Promise<Pagina> {
    const nueva = new Pagina(casa);
    await nueva.lista;
    return nueva;
  }

  let pagina = await abrirAplicacionNueva();
  for (let muertes = 0; muertes < cuantas; muertes++) {
    if (!pagina.abierta) await pagina.abrir();
    // Starts from 1 up to just under 7 and loses one each turn, giving one to seven steps; 1.5
    // gives two.
    for (let pasos = 1 + tira() * 6; pasos > 0; pasos--) {
      // Sin esperar respuesta: dos mensajes se pueden cruzar.
      const hecho = tira() < 0.8 ? escribir(pagina) : quitarUno(pagina);
      if (tira() < 0.6) await hecho;
      await pausa(tira() * 120);
    }
    const asistente = anotarVivas();
    const suerte = tira();
    // With no live assistant to kill, a draw under 0.5 falls through and the application dies
    // instead. Checking with vivos first avoids signalling a reused pid.
    if (suerte < 0.5 && asistente && vivos(corridas, casa).includes(asistente)) {
      process.kill(asistente, suerte < 0.4 ? 'SIGKILL' : 'SIGTERM');
      await pausa(tira() * 30);
      continue;
    }
    // About one round in ten closes in order before the kill; the others cut the application off
    // wherever it is.
    if (suerte > 0.9) await pagina.pedir('salir');
    pagina.proceso.kill('SIGKILL');
    await new Promise(r => pagina.proceso.once('exit', r));
    pagina = await abrirAplicacionNueva();
  }
  // La última vez todo cierra en orden.
  await pagina.abrir();
  anotarVivas();
  // The box has to be read while the application still lives, since it is the one that answers.
  const caja = await pagina.pedir<EnLaCaja>('loEscrito', casa.trabajo);
  const enCaja = caja!.texto.split('\n\n');
  await pagina.pedir('salir');
  pagina.proceso.kill();

  // Todo el archivo: lo que se lee de él son sólo los últimos renglones.
  const dichos = readFileSync(ruta(casa.trabajo), 'utf8')
    .split('\n')
    .filter(Boolean)
    .map(renglon => JSON.parse(renglon))
    .flatMap(r => (r.quien === 'persona' ? [r.texto] : []));
  const oidos = oido(casa).map(m => m.texto);
  const veces = (lista: string[], texto: string) => lista.filter(t => t === texto).length;
  for (let i = 1; i <= escritos; i++) {
    const texto = `Mensaje ${i}: ¿cómo vamos?`;
    const [enChat, escuchado, escrito] = [dichos, oidos, enCaja].map(l => veces(l, texto));
    const cuenta = `${texto} chat ${enChat}, oído ${escuchado}, en la caja ${escrito}`;
    // A message lives in the chat or in the box, never both, and is heard at most once. Chat 0,
    // heard 0, box 1 passes; chat 1 with box 1 fails as repeated.
    assert.ok(enChat! + escrito! <= 1 && escuchado! <= 1, `repetido: ${cuenta}`);
    // Applies to withdrawn messages too: one taken out of the wait must turn up in the box or the
    // chat.
    if (aceptados.has(texto)) assert.ok(enChat! + escrito! > 0, `perdido: ${cuenta}`);
    if (escuchado) assert.equal(enChat, 1, `leído y no dicho: ${cuenta}`);
  }
  // Allows up to 20 seconds, 200 waits of 100 ms, for the processes to finish before any survivor
  // counts as a failure.
  for (let vez = 0; vez < 200 && vivos(corridas, casa).length > 0; vez++) await pausa(100);
  assert.deepEqual(vivos(corridas, casa), [], 'procesos vivos');
  assert.deepEqual(temporalesDe(casa), [], 'carpetas temporales');
  const proyectos = join(casa.raiz, 'config', 'projects');
  const rastros = existsSync(proyectos) ? readdirSync(proyectos, { recursive: true }) : [];
  // Folders directly under projects may remain, but a path with a slash is something left inside
  // one of them.
  assert.deepEqual(
    rastros.filter(r => String(r).includes('/')),
    [],
    'rastros',
  );
}

if (process.env.PRUEBA_CASA) await serAplicacion(JSON.parse(process.env.PRUEBA_CASA));
else
  test('nada de lo que se escribe se pierde ni se manda dos veces, muera quien muera', async () => {
    let semilla = Number(process.env.PRUEBA_SEMILLA ?? Date.now() % 1e6);
    // Splits the deaths into conversations, each with a fresh house and the next seed: 60 become
    // 25, 25 and 10.
    for (let faltan = MUERTES; faltan > 0; faltan -= POR_PLATICA, semilla++) {
      const casa = await armarCasa();
      try {
        await platicar(casa, semilla, Math.min(faltan, POR_PLATICA));
      } catch (error) {
        // Names the seed of the conversation that failed, not the first one of the run, so a
        // repeat can start right there.
        (error as Error).message += ` (PRUEBA_SEMILLA=${semilla})`;
        throw error;
      }
    }
  });
