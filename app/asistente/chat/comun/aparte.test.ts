import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { SessionEvent } from '../../sesiones/comun/eventos.ts';
import { FALTA, RECIENTE, Registro } from './aparte.ts';
import { avisoAlAsistente, nombresAparte } from './nombres.ts';

const sistema = (subtype: string, datos: object): SessionEvent => ({
  type: 'system',
  subtype,
  ...datos,
});
const empieza = (id: string, description = 'Juzgar el papel') =>
  sistema('task_started', {
    task_id: id,
    tool_use_id: `uso-${id}`,
    task_type: 'local_agent',
    is_backgrounded: true,
    description,
  });
const cambia = (id: string, patch: object) => sistema('task_updated', { task_id: id, patch });
const lista = (...ids: string[]) =>
  sistema('background_tasks_changed', {
    tasks: ids.map(task_id => ({ task_id, task_type: 'local_agent', description: task_id })),
  });
const detiene = (task_id: string): SessionEvent => ({
  type: 'assistant',
  message: { content: [{ type: 'tool_use', name: 'TaskStop', input: { task_id } }] },
});
const vivos = (registro: Registro) => registro.lista().map(a => a.id);

test('un agente que se detuvo solo se anuncia una vez, por más avisos que lleguen', () => {
  const registro = new Registro();
  assert.deepEqual(registro.evento(empieza('a'), 10), []);
  assert.equal(registro.conAvisos, true);
  const anunciados = [
    cambia('a', { status: 'killed' }),
    sistema('task_notification', { task_id: 'a', status: 'stopped' }),
    lista(),
  ].map(ev => registro.evento(ev, 20).map(a => a.descripcion));
  assert.deepEqual(anunciados, [['Juzgar el papel'], [], []]);
  assert.deepEqual([vivos(registro), registro.detenidos(20).length], [[], 1]);
  assert.equal(registro.detenidos(20 + RECIENTE).length, 0);
});

test('no se anuncia el que acabó, el que falló ni el que el asistente mandó detener', () => {
  for (const [antes, fin] of [
    [null, 'completed'],
    [null, 'failed'],
    [detiene('uso-a'), 'stopped'],
    [detiene('a'), 'killed'],
  ] as const) {
    const registro = new Registro();
    registro.evento(empieza('a'), 0);
    if (antes) registro.evento(antes, 1);
    assert.deepEqual(registro.evento(cambia('a', { status: 'raro' }), 1), []);
    assert.deepEqual(registro.evento(cambia('a', { status: fin }), 2), []);
    assert.deepEqual([vivos(registro), registro.detenidos(2)], [[], []]);
  }
});

test('el que ya no está en la lista se detuvo solo, si no llega antes el aviso de que acabó', () => {
  const registro = new Registro();
  registro.evento(empieza('a'), 5);
  registro.evento(cambia('b', { is_backgrounded: true, description: 'Pasó a segundo plano' }), 3);
  registro.evento(lista('a', 'b', 'c'), 9);
  assert.deepEqual(vivos(registro), ['b', 'a', 'c']);
  registro.evento(empieza('e', 'Acabó bien'), 9);
  assert.deepEqual(registro.evento(lista('c'), 10), []);
  assert.deepEqual([vivos(registro), registro.decidir(9 + FALTA)], [['c'], []]);
  registro.evento(sistema('task_notification', { task_id: 'e', status: 'completed' }), 11);
  const decidido = 10 + FALTA;
  assert.deepEqual(
    registro.decidir(decidido).map(a => a.id),
    ['a', 'b'],
  );
  registro.evento(empieza('d', 'Pasó a segundo plano'), decidido);
  assert.deepEqual(
    registro.detenidos(decidido).map(a => a.id),
    ['a'],
    'el que se volvió a lanzar ya no está detenido',
  );
  assert.deepEqual(
    registro.cerrar(decidido).map(a => a.id),
    ['c', 'd'],
  );
  registro.olvidar();
  assert.deepEqual([vivos(registro), registro.detenidos(), registro.conAvisos], [[], [], false]);
});

test('un comando que tarda y pasa a segundo plano no es un agente', () => {
  const registro = new Registro();
  const comando = { task_id: 'a', task_type: 'local_bash' };
  for (const ev of [
    sistema('task_started', { ...comando, is_backgrounded: false }),
    sistema('background_tasks_changed', { tasks: [comando] }),
    cambia('a', { is_backgrounded: true }),
  ])
    registro.evento(ev, 0);
  assert.deepEqual(vivos(registro), []);
  assert.deepEqual(registro.evento(cambia('a', { status: 'killed' }), 1), []);
});

test('el agente que pasa a segundo plano sigue teniendo nombre', () => {
  const registro = new Registro();
  const comun = { task_id: 'a', tool_use_id: 'uso-a', task_type: 'local_agent' };
  const enfrente = { ...comun, is_backgrounded: false, description: 'Juzgar el papel' };
  registro.evento(sistema('task_started', enfrente), 0);
  assert.deepEqual(vivos(registro), []);
  registro.evento(cambia('a', { is_backgrounded: true }), 1);
  assert.deepEqual(registro.lista(), [
    { id: 'a', uso: 'uso-a', descripcion: 'Juzgar el papel', desde: 1 },
  ]);
});

test('se nombran por lo que hacen o, si a alguno le falta, por cuántos son', () => {
  assert.equal(nombresAparte(['Juzgar', 'Leer']), '“Juzgar” y “Leer”');
  assert.equal(nombresAparte(['Juzgar', '']), '2 asistentes');
  assert.equal(nombresAparte(['']), 'el otro asistente');
  assert.match(avisoAlAsistente(['Juzgar']), /al agente que corría .*“Juzgar”\): no terminó y/);
  assert.match(
    avisoAlAsistente(['Juzgar', '']),
    /a los agentes .*\(“Juzgar” y “un agente del asistente”\): no terminaron y/,
  );
});
