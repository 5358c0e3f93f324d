// Cuántas sesiones hay y cuándo: con sesiones que sólo llevan la cuenta.
import assert from 'node:assert/strict';
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { setTimeout as pausa } from 'node:timers/promises';
import { carpetaPasajera } from '../../../../cimientos/nucleo/principal/archivos.ts';
import { Notas } from '../../../chat/comun/notas.ts';
import { nuevoId } from '../../comun/espera.ts';
import type { SessionEvent } from '../../comun/eventos.ts';
import { prepararEspera } from '../mensajes/espera.ts';
import { type SesionDeRegistro, seVeTrabajar } from './entrada.ts';
import { detrasMaximo, type ParaCrear, Sesiones } from './registro.ts';
import { Retomar, TOPE_AGENTES } from './retomar.ts';
import { huerfanas } from './vivas.ts';

// Una auditoría sin su carpeta no se abre.
const casa = carpetaPasajera();
const [A, B, C] = ['A', 'B', 'C'].map(cual => join(casa, cual)) as [string, string, string];
for (const trabajo of [A, B, C]) mkdirSync(join(trabajo, '_control'), { recursive: true });

/** `terca` no cierra hasta que la matan. */
function armar({
  maximo = 1,
  terca = false,
  falla = false,
  tarda = 0,
  espera = null as string | null,
} = {}) {
  const abiertas = new Map<string, ParaCrear>();
  const enviados: string[] = [];
  const contados: SessionEvent[] = [];
  let creadas = 0;
  /** Las que se veían trabajar la última vez que avisó. */
  let seVen: string[] = [];
  const registro = new Sesiones({
    maximo,
    alCambio() {
      seVen = registro
        .todas()
        .filter(seVeTrabajar)
        .map(e => e.trabajo);
    },
    alEvento: (_, ev) => contados.push(ev) === 0,
    chat: { traer: async () => {}, leer: () => [], anotar: () => null, contexto: () => null },
    async crear(trabajo, para) {
      creadas++;
      await pausa(tarda);
      const acabar = () => {
        if (abiertas.delete(trabajo)) setImmediate(() => para.alTerminar(null, ''));
      };
      const sesion: SesionDeRegistro = {
        espera,
        escucha: true,
        async abrir() {
          if (falla) throw new Error('no hay programa');
          abiertas.set(trabajo, para);
        },
        enviar: contenido => enviados.push(String(contenido)) > 0,
        detener() {},
        cerrar: terca ? () => {} : acabar,
        matar: acabar,
      };
      return sesion;
    },
  });
  const llega = (trabajo: string, ev: SessionEvent) => abiertas.get(trabajo)!.alEvento(ev);
  const sale = (trabajo: string) => abiertas.get(trabajo)!.alSalir();
  const abrir = async (trabajo: string) => {
    registro.mirar(trabajo);
    return registro.abrir(trabajo);
  };
  return {
    registro,
    llega,
    sale,
    abrir,
    enviados,
    contados,
    creadas: () => creadas,
    seVen: () => seVen,
  };
}

const init: SessionEvent = { type: 'system', subtype: 'init' };

test('dos aperturas a la vez son una sesión, y una que falla no deja rastro', async () => {
  const { registro, abrir, creadas } = armar({ tarda: 30 });
  const laOtra = async () => [(await registro.abrir(A))?.retomada, registro.enviar(A, 'Hola')];
  const [una, otra] = await Promise.all([abrir(A), laOtra()]);
  assert.deepEqual([una?.retomada, otra, creadas()], [false, [true, true], 1]);
  const rota = armar({ falla: true });
  await assert.rejects(rota.abrir(A));
  assert.equal(rota.registro.todas().length, 0);
});

test('por detrás siguen las que trabajan, hasta donde cabe, y se cierran solas al acabar', async () => {
  const { registro, llega, abrir } = armar();
  await abrir(A);
  llega(A, init);
  await abrir(B);
  assert.deepEqual(
    registro.detras().map(e => e.trabajo),
    [A],
  );
  assert.equal(registro.antesDeCambiar(C).lleno, false);
  llega(B, init);
  assert.deepEqual(registro.antesDeCambiar(C), { trabaja: true, detras: [A], lleno: true });
  assert.equal(registro.antesDeCambiar(A).lleno, false);
  assert.equal(await registro.abrir(C, { detras: true }), null);
  assert.equal(await registro.abrir(C), null, 'no es la que se ve');

  const entrada = registro.de(A)!;
  llega(A, { type: 'result' });
  await entrada.termino;
  assert.equal(registro.de(A), null);
  assert.equal((await registro.abrir(C, { detras: true }))?.entrada.ocupada, true);
});

test('la que se ve se cierra si ya le pesa lo que platicaron: no le llegaría nada más', async () => {
  const { registro, llega, abrir } = armar();
  await abrir(A);
  const entrada = registro.de(A)!;
  for (const [text, seCierra] of [
    ['Prompt is too long', false],
    ['Request too large (max 32MB)', true],
  ] as const) {
    const message = { model: '<synthetic>', content: [{ type: 'text', text }] };
    llega(A, init);
    llega(A, { type: 'assistant', message, error: 'invalid_request' });
    llega(A, { type: 'result', is_error: true });
    assert.equal(entrada.cerrando, seCierra);
  }
});

test('la que trabaja por detrás no se cierra cuando un aviso urgente corta su turno', async () => {
  const { registro, llega, abrir } = armar();
  const cortado = { type: 'result', is_error: true, terminal_reason: 'aborted_streaming' };
  await abrir(A);
  llega(A, init);
  await abrir(B);
  const entrada = registro.de(A)!;
  registro.enviar(A, 'Haz una pausa', { ahora: true });
  llega(A, cortado);
  assert.equal(Sesiones.trabaja(entrada), true, 'lo lee en el que sigue');
  llega(A, init);
  llega(A, { type: 'result', queued_turn_count: 1 });
  assert.equal(Sesiones.trabaja(entrada), true, 'falta un mensaje por leer');
  llega(A, init);
  // Lo leyó en el mismo turno, y ahora es la persona quien lo detiene: ya no sigue nada.
  registro.enviar(A, 'Usa pesos', { ahora: true });
  registro.detener(A);
  llega(A, cortado);
  assert.equal(Sesiones.trabaja(entrada), false);
  await entrada.termino;
});

test('la que va a recibir un mensaje no se cierra aunque acabe el turno mientras se guarda', async () => {
  const { registro, llega, abrir, enviados } = armar();
  await abrir(C);
  llega(C, init);
  const guarda = registro.guardarCaja(C, [{ texto: 'A medias', archivos: [] }], []);
  await pausa(0);
  registro.enviar(C, 'Sigue', { visible: 'Sigue' });
  llega(C, { type: 'result' });
  registro.mirar(B);
  assert.deepEqual([enviados, registro.de(C)?.cerrando], [[], false]);
  await guarda;
  await pausa(0);
  assert.deepEqual([enviados, Sesiones.trabaja(registro.de(C))], [['Sigue'], true]);
});

test('lo que esperaba regresa a la persona si a la cuenta se le acabó el límite', async () => {
  const espera = prepararEspera(join(casa, 'espera'));
  const { registro, llega, abrir, enviados, contados } = armar({ espera });
  await abrir(A);
  llega(A, init);
  const id = nuevoId();
  const mensaje = { id, contenido: 'Y clientes', visible: 'Y clientes' };
  assert.deepEqual(await registro.esperar(A, mensaje), { espera: true });
  llega(A, { type: 'assistant', error: 'rate_limit', message: { model: '<synthetic>' } });
  llega(A, { type: 'result', is_error: true });
  assert.deepEqual([contados.at(-1)?.varemo_devueltos, enviados], [[id], []]);
  assert.equal((await registro.caja(A)).texto, 'Y clientes');
});

test('el mensaje por el que se interrumpe va antes que los que esperaban; si no llega, siguen ellos', async () => {
  const espera = prepararEspera(join(casa, 'interrumpe'));
  const { registro, llega, abrir, enviados, contados } = armar({ espera });
  await abrir(C);
  const corte = { type: 'result', terminal_reason: 'aborted_tools' };
  const interrumpir = async (texto: string) => {
    llega(C, init);
    const id = nuevoId();
    await registro.esperar(C, { id, contenido: texto, visible: texto });
    registro.detener(C, { corta: true });
    // Apenas iba a empezar.
    llega(C, init);
    llega(C, corte);
    return id;
  };
  // Se picó cuando el turno acababa: no había qué cortar, y el que sigue acaba como siempre.
  registro.detener(C, { corta: true });
  llega(C, init);
  await registro.esperar(C, { id: nuevoId(), contenido: 'Y bancos', visible: 'Y bancos' });
  llega(C, { type: 'result' });
  assert.deepEqual(enviados.splice(0), ['Y bancos']);

  await interrumpir('Y ventas');
  // Sus archivos tardan en copiarse.
  await registro.mientrasLlega(C, async () => {
    await pausa(2200);
    registro.enviar(C, 'Urgente', { visible: 'Urgente' });
  });
  assert.deepEqual(enviados, ['Urgente']);
  llega(C, init);
  llega(C, { type: 'result' });
  assert.deepEqual(enviados.splice(0), ['Urgente', 'Y ventas']);

  const id = await interrumpir('Y compras');
  // Aunque la persona ya esté en otra.
  registro.mirar(A);
  while (enviados.length === 0) await pausa(50);
  assert.deepEqual([enviados, contados.at(-1)?.varemo_leidos], [['Y compras'], [id]]);
});

test('lo que la persona quita cuando su proceso ya acabó, y nadie leyó, regresa a ella', async () => {
  const espera = prepararEspera(join(casa, 'al salir'));
  const { registro, llega, sale, abrir } = armar({ espera });
  await abrir(B);
  llega(B, init);
  const mensaje = { id: nuevoId(), contenido: 'Y ventas', visible: 'Y ventas' };
  await registro.esperar(B, mensaje);
  sale(B);
  assert.deepEqual(registro.quitarEspera(B, mensaje.id), { quitado: true });
  assert.equal((await registro.caja(B)).texto, 'Y ventas');
});

const agentes = (...ids: string[]): SessionEvent => ({
  type: 'system',
  subtype: 'background_tasks_changed',
  tasks: ids.map(task_id => ({ task_id, task_type: 'local_agent', description: 'Leer el acta' })),
});

test('por detrás se espera a que lea lo que trajo su último agente antes de cerrarla', async t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const { registro, llega, abrir, seVen } = armar();
  const acaba = { type: 'system', subtype: 'task_notification', task_id: 'a', status: 'completed' };
  for (const lee of [true, false]) {
    await abrir(A);
    for (const ev of [init, agentes('a'), { type: 'result' }]) llega(A, ev);
    registro.mirar(B);
    const entrada = registro.de(A)!;
    for (const ev of [acaba, agentes()]) llega(A, ev);
    assert.equal(Sesiones.trabaja(entrada), true);
    if (lee) {
      llega(A, init);
      t.mock.timers.tick(60_000);
      assert.equal(entrada.cerrando, false, 'está leyendo');
      llega(A, { type: 'result' });
    } else t.mock.timers.tick(30_000);
    await entrada.termino;
  }
  // A quien la deja cuando ya se ve libre no se le dice que sigue trabajando.
  await abrir(A);
  for (const ev of [init, agentes('a'), { type: 'result' }, acaba, agentes()]) llega(A, ev);
  assert.equal(registro.antesDeCambiar(B).trabaja, false);
  assert.deepEqual(seVen(), [], 'ni, si cierra Varemo, que algo quedó a medias');
  registro.mirar(B);
  assert.equal(registro.de(A)?.cerrando, false);
  registro.enviar(A, 'Sigue');
  assert.deepEqual(seVen(), [A]);
});

test('por detrás también se espera lo que acabó mientras contestaba, y a los comandos que tardan', async t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const { registro, llega, abrir } = armar();
  await abrir(A);
  for (const ev of [init, agentes('a', 'b')]) llega(A, ev);
  registro.mirar(B);
  const entrada = registro.de(A)!;
  llega(A, agentes());
  // Claude Code sólo cuenta como por leer lo que escribe la persona.
  const fin: SessionEvent = { type: 'result', queued_turn_count: 0 };
  for (const ev of [fin, init, fin]) {
    llega(A, ev);
    assert.equal(entrada.cerrando, false, 'cada uno tiene su turno');
  }
  // Un comando que tardó también se espera: cerrar lo mataría.
  const comando = { task_id: 'c', task_type: 'local_bash' };
  for (const ev of [init, { ...agentes(), tasks: [comando] }, fin]) llega(A, ev);
  assert.deepEqual([entrada.cerrando, registro.estado(A).aparte], [false, 0]);
  for (const ev of [agentes(), init, fin]) llega(A, ev);
  await entrada.termino;
});

test('de un agente que se detuvo solo sin que nadie lo viera se entera el asistente, y luego la persona', async t => {
  t.mock.timers.enable({ apis: ['setTimeout', 'Date'] });
  const { registro, llega, abrir, enviados } = armar();
  const abierta = await abrir(A);
  for (const ev of [init, agentes('a'), { type: 'result' }]) llega(A, ev);
  registro.mirar(B);
  llega(A, agentes());
  assert.deepEqual(enviados, [], 'todavía puede llegar el aviso de que acabó');
  t.mock.timers.tick(3000);
  assert.match(enviados.join(), /^\[Aviso de Varemo.*“Leer el acta”\): no terminó/);
  assert.equal(registro.de(A)?.cerrando, false, 'va a contestar');
  for (const ev of [init, { type: 'result' }]) llega(A, ev);
  t.mock.timers.tick(30_000);
  await abierta?.entrada.termino;
  const contados = () => registro.tomarDetenidos(A).map(a => a.descripcion);
  assert.deepEqual([contados(), contados()], [['Leer el acta'], []]);

  // Su sesión se cayó con él, y la persona veía otra.
  const otra = await abrir(A);
  for (const ev of [init, agentes('a'), { type: 'result' }]) llega(A, ev);
  registro.mirar(B);
  otra!.entrada.sesion!.matar();
  await otra!.entrada.termino;
  assert.deepEqual(contados(), ['Leer el acta']);
});

test('una que no cierra se termina, y mientras no hay otra en su carpeta', async () => {
  const { registro, abrir } = armar({ terca: true });
  const primera = await abrir(A);
  registro.cerrar(A);
  let aviso = 0;
  const segunda = await registro.abrir(A, { espera: 20, alEsperar: () => aviso++ });
  assert.equal(aviso, 1);
  assert.equal(segunda?.retomada, false);
  assert.notEqual(segunda?.entrada, primera?.entrada);
  assert.equal(await registro.cerrarTodas({ tope: 20 }), 1);
  assert.equal(registro.todas().length, 0);
});

test('cuántas caben por detrás, y cuáles procesos eran nuestros', async () => {
  const GB = 2 ** 30;
  assert.deepEqual(
    [8, 12, 16, 24, 32].map(gb => detrasMaximo(gb * GB)),
    [1, 2, 2, 3, 3],
  );
  const comandos = ['', '', 'node Claude -p stream-json', 'otro programa', 'claude --version'];
  const anotadas = [1, 2, 3, 4, 2.5, 9].map(pid => ({ trabajo: `T${pid}`, pid }));
  const vivas = await huerfanas(anotadas, {
    vivo: pid => pid !== 9,
    comando: pid => comandos[pid]!,
  });
  assert.deepEqual(
    vivas.map(v => v.pid),
    [2],
  );
});

test('al volver se pinta el turno en curso y sólo lo que sigue corriendo aparte', () => {
  const retomar = new Retomar();
  const todos = [{ content: 'Cuadrar', status: 'in_progress' }];
  const plan = [{ type: 'tool_use', id: 'p', name: 'TodoWrite', input: { todos } }];
  retomar.evento({ type: 'assistant', message: { content: plan } });
  retomar.evento({ type: 'result' });
  const lanza = (id: string): SessionEvent => ({
    type: 'assistant',
    message: { content: [{ type: 'tool_use', id, name: 'Agent' }] },
  });
  const paso = (de: string, n = 0): SessionEvent => ({ type: 'user', parent_tool_use_id: de, n });
  const tarea = (task_id: string, tool_use_id: string): SessionEvent => ({
    type: 'system',
    subtype: 'task_started',
    task_id,
    tool_use_id,
  });
  for (const ev of [init, lanza('a'), tarea('ta', 'a'), lanza('b'), tarea('tb', 'b')])
    retomar.evento(ev);
  for (const ev of [paso('a', 1), paso('b'), paso('a', 2)]) retomar.evento(ev);
  retomar.evento({ type: 'stream_event' });
  assert.equal(retomar.eventos().length, 7, 'cada uno una vez, y de cada agente su último paso');
  retomar.evento({ type: 'result' });
  retomar.evento({
    type: 'system',
    subtype: 'task_notification',
    task_id: 'tb',
    status: 'completed',
  });
  assert.deepEqual(
    retomar.eventos().map(ev => ev.subtype ?? ev.type),
    ['assistant', 'task_started', 'user'],
  );
  for (let i = 0; i < TOPE_AGENTES; i++) retomar.evento(paso(`otro ${i}`));
  assert.ok(!retomar.eventos().some(ev => ev.parent_tool_use_id === 'a'));
  assert.equal(retomar.plan.tareas.get('t0')?.texto, 'Cuadrar', 'el plan dura más que su turno');
});

test('al volver, lo que ya contestó en ese turno no se repite entre sus pasos', () => {
  const retomar = new Retomar();
  const dice = (...content: object[]): SessionEvent => ({
    type: 'assistant',
    message: { content },
  });
  const acaba = (stop_reason: string): SessionEvent => ({
    type: 'stream_event',
    event: { type: 'message_delta', delta: { stop_reason } },
  });
  const turno = [
    init,
    dice({ type: 'text', text: 'Ya quedó la ficha.' }),
    acaba('end_turn'),
    dice({ type: 'text', text: 'Abro la balanza.' }),
    dice({ type: 'tool_use', id: 'a', name: 'Read' }),
    acaba('tool_use'),
  ];
  for (const ev of turno) retomar.evento(ev);
  const notas: string[] = [];
  const alVolver = new Notas({ alBurbuja: () => {}, alNota: nota => notas.push(nota) });
  for (const ev of retomar.eventos()) alVolver.evento(ev);
  assert.deepEqual(notas, ['Abro la balanza.']);
});
