import assert from 'node:assert/strict';
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { armarFila, hasta } from './de-prueba.ts';

const PAPELES = ['Primero', 'Segundo', 'Tercero', 'Pedido a mano'];
const lenta = armarFila(PAPELES, 'exec sleep 600');
after(() => lenta.fila('detener', '--motivo', 'Acabó la prueba.'));

const pronto = Date.now() / 1000 + 3600;
const antes = Date.now() / 1000 - 3600;

test('arranca lo que cabe, primero lo pedido a mano, y lo demás dice por qué espera', () => {
  lenta.decir('compu', { sin_internet: true });
  for (const papel of PAPELES)
    lenta.fila('lanzar', '--papel', papel, ...(papel === 'Pedido a mano' ? ['--a-mano'] : []));

  const casos: [object, object, string[], string][] = [
    [{ tope: 4, actualizar: true }, {}, [], 'actualizar'],
    [{ tope: 4, cambiar_cuenta: true }, {}, [], 'cuenta'],
    [{ tope: 4, energia: { tope: 0, razon: 'espera la luz' } }, {}, [], 'energia'],
    [{ tope: 4 }, { semana: { pct: 90, renueva: pronto } }, [], 'limite'],
    [{ tope: 4 }, { cinco: { pct: 97, renueva: null }, t: antes }, [], 'limite'],
    [{ tope: 4, libre_windows_gb: 0.5 }, {}, [], 'memoria'],
    // Lo que corre sigue, y con pila no se le suma ninguno.
    [{ tope: 4, energia: { tope: 1, razon: 'con pila' } }, {}, ['Pedido a mano'], 'energia'],
    [{ tope: 2 }, { semana: { pct: 99, renueva: antes } }, ['Pedido a mano', 'Primero'], 'tope'],
  ];
  for (const [compu, limites, corren, esperan] of casos) {
    lenta.decir('compu', compu);
    lenta.decir('limites', limites);
    const dicho = lenta.fila('despachar', '--json');
    const de = JSON.stringify([compu, limites]);
    assert.deepEqual(
      dicho.corriendo.map((c: { papel: string }) => c.papel),
      corren,
      de,
    );
    assert.deepEqual(
      dicho.esperan.map((e: { tipo: string }) => e.tipo),
      PAPELES.slice(corren.length).map(() => esperan),
      de,
    );
  }
});

test('“Arrancar ya” pasa por encima de la memoria y de nada más; detener los regresa a pendientes', async () => {
  lenta.decir('compu', { tope: 3, libre_windows_gb: 0.1 });
  const { esperan } = lenta.fila('despachar', '--json');
  const [segundo, tercero] = esperan;
  assert.deepEqual([segundo.papel, segundo.tipo], ['Segundo', 'memoria']);
  assert.equal(lenta.corrida(segundo.corrida).espera_tipo, 'memoria');
  assert.equal(lenta.fila('despachar', '--json').esperan[0].desde, segundo.desde);
  assert.equal(lenta.fila('ya', '--llave', segundo.llave, '--json').arranco, true);
  const sigue = lenta.fila('ya', '--corrida', tercero.corrida, '--json');
  assert.deepEqual([sigue.ok, sigue.arranco], [true, false]);
  assert.match(sigue.razon, /^ya corren los 3/);
  assert.equal(lenta.fila('ya', '--llave', 'otro', '--json').ok, false);

  await hasta(() => lenta.papel('Segundo').estado === 'elaborando');
  lenta.fila('detener', '--motivo', 'Se cambió la cuenta.', '--json');
  const { corriendo, esperan: siguen } = lenta.fila('ver', '--json');
  assert.deepEqual([corriendo.length, siguen.length], [0, 1]);
  const { estado, nota, corrida } = lenta.papel('Segundo');
  assert.deepEqual([estado, nota], ['pendiente', 'Se cambió la cuenta.']);
  assert.equal(lenta.corrida(corrida).estado, 'detenida');
});

test('dos auditorías con una corrida del mismo segundo no se confunden', async () => {
  const nombres = Array.from({ length: 20 }, (_, n) => `Papel ${n}`);
  const una = armarFila(nombres, 'exec sleep 600');
  const otra = armarFila(nombres, 'exec sleep 600', una.carpeta);
  una.decir('compu', { tope: 0 });
  const igual = nombres.find(papel => {
    una.fila('lanzar', '--papel', papel);
    otra.fila('lanzar', '--papel', papel);
    return una.papel(papel).corrida === otra.papel(papel).corrida;
  })!;
  const { corrida } = una.papel(igual);
  una.decir('compu', { tope: 2 });
  for (const auditoria of [una, otra])
    assert.equal(auditoria.fila('ya', '--corrida', corrida).arranco, true);
  const viva = await hasta(() => otra.corrida(corrida).pid);
  process.kill(await hasta(() => una.corrida(corrida).pid), 'SIGKILL');
  una.decir('compu', { tope: 0 });
  await hasta(() => una.fila('despachar').corriendo.length === 1);
  assert.notEqual(una.papel(igual).corrida, corrida);
  assert.deepEqual(
    [otra.papel(igual).corrida, otra.corrida(corrida).pid, otra.corrida(corrida).estado],
    [corrida, viva, 'corriendo'],
  );
  una.fila('detener', '--motivo', 'Acabó la prueba.');
});

test('mientras llega la primera copia del cliente, el papel espera', () => {
  const una = armarFila(['Uno'], 'exec sleep 600');
  const copiar = (copia: object) => {
    const control = join(una.espejo('cliente'), '_control');
    mkdirSync(control, { recursive: true });
    writeFileSync(join(control, 'estado.json'), JSON.stringify({ copia }));
  };
  copiar({ en_curso: true, termino: '', pid: process.pid });
  una.fila('lanzar', '--papel', 'Uno');
  assert.equal(una.fila('ver').esperan[0].tipo, 'copia');
  copiar({ en_curso: true, termino: '2026-10-09T18:00:00.000Z', pid: process.pid });
  assert.equal(una.fila('despachar').corriendo.length, 1);
  una.fila('detener', '--motivo', 'Acabó la prueba.');
});

test('lo que no deja un papel no se da por hecho, y lo que le falta al cliente queda dicho', async () => {
  const casos = [
    [`echo '{"type": "result", "result": "Listo."}'`, 'pendiente', 'error'],
    ['exit 3', 'pendiente', 'error'],
    [`echo '{"type": "result", "is_error": true, "result": "Algo"}'`, 'pendiente', 'error'],
    [
      `echo a medias > "{mesa}/Uno (AGENTE).xlsx"; echo '{"type": "result", "result": "Listo."}'`,
      'pendiente',
      'error',
    ],
    [
      `python3 {plugin}/programas/avance.py papel --rubro 500 --nombre Uno --estado espera --nota "Falta la balanza" --cierra balanza > /dev/null; echo '{"type": "result", "result": "Falta."}'`,
      'espera',
      'detenida',
    ],
  ] as const;
  for (const [asistente, papel, corrida] of casos) {
    const una = armarFila(['Uno'], asistente);
    una.fila('lanzar', '--papel', 'Uno');
    await hasta(() => una.vacia());
    const quedo = una.papel('Uno');
    assert.deepEqual(
      [quedo.estado, una.corrida(quedo.corrida).estado],
      [papel, corrida],
      asistente,
    );
    assert.ok(quedo.nota);
  }
});

test('si Claude no contesta o matan al asistente, el papel vuelve solo a la fila', async () => {
  const casos = [
    ['kill -9 $$', 'corte', undefined],
    [
      `echo '{"type": "result", "is_error": true, "result": "usage limit reached"}'`,
      'limite',
      'limite',
    ],
    [
      `echo '{"type": "result", "is_error": true, "result": "Connection error."}'`,
      'internet',
      'internet',
    ],
  ] as const;
  for (const [asistente, por, espera] of casos) {
    const una = armarFila(['Uno'], asistente);
    una.decir('compu', { tope: 1 });
    una.fila('lanzar', '--papel', 'Uno');
    const { corrida } = una.papel('Uno');
    const siguio = await hasta(() => una.corrida(corrida).siguio_en);
    una.decir('compu', { tope: 0 });
    assert.equal(una.corrida(siguio).volvio.por, por);
    assert.equal(una.corrida(corrida).corte, por === 'corte' ? true : undefined);
    if (espera) {
      una.decir('compu', { tope: 1 });
      assert.equal(una.fila('despachar').esperan[0].tipo, espera);
      assert.equal(una.papel('Uno').estado, 'en_fila');
    }
  }
});

test('corregir parte de lo entregado, y lo que se reemplaza se conserva', async () => {
  const una = armarFila(
    ['Uno'],
    `[ -f quieto ] || echo y esto >> "{mesa}/Uno (AGENTE).md"; echo '{"type": "result", "result": "Listo."}'`,
  );
  const entregar = async (...como: string[]) => {
    una.fila('lanzar', '--papel', 'Uno', ...como);
    await hasta(() => una.papel('Uno').estado === 'por_calificar');
    await hasta(() => una.fila('ver').corriendo.length === 0);
    const { corrida } = una.papel('Uno');
    return { corrida, entrega: una.corrida(corrida).entrega as string[] };
  };
  await entregar();
  const { corrida, entrega } = await entregar('--corregir');
  const leer = (...partes: string[]) => readFileSync(join(una.trabajo, ...partes), 'utf8');
  assert.equal(leer(entrega[0]!), 'y esto\ny esto\n');
  assert.equal(leer('_control/corridas', corrida, 'antes/Uno (AGENTE).md'), 'y esto\n');
  assert.deepEqual(readdirSync(join(una.trabajo, 'entregas/500 BANCOS/2026')), ['Uno (AGENTE).md']);

  // Quien no corrige nada no la da por corregida, y lo que encontró su revisión no se pierde.
  writeFileSync(join(una.trabajo, 'quieto'), '');
  una.calificar('Uno', { resultado: 'metodo', corregir: [{ que: 'Falta el total' }] });
  una.fila('lanzar', '--papel', 'Uno', '--corregir');
  await hasta(() => una.vacia());
  const { estado, corregir } = una.papel('Uno');
  assert.deepEqual([estado, corregir[0].que], ['por_corregir', 'Falta el total']);
});

test('un papel que gasta más del doble de lo que suele se pausa, y se dice', async () => {
  const gasta = (id: string, cuanto: string) =>
    `echo '{"type": "assistant", "message": {"id": "${id}", "usage": {"input_tokens": '${cuanto}'}}}'`;
  const una = armarFila(
    ['Uno'],
    [
      'echo x >> veces; veces=$(wc -l < veces)',
      // El mismo mensaje llega dos veces: se cuenta una.
      ...[gasta('a', '100'), gasta('a', '100')],
      `[ "$veces" = 4 ] && { ${gasta('b', '101')}; exec sleep 600; }`,
      `echo listo > "{mesa}/Uno (AGENTE).md"; echo '{"type": "result", "result": "Listo."}'`,
    ].join('\n'),
  );
  for (const estado of ['por_calificar', 'por_calificar', 'por_calificar', 'pendiente']) {
    una.fila('lanzar', '--papel', 'Uno');
    await hasta(() => una.fila('ver').corriendo.length === 0);
    assert.equal(una.papel('Uno').estado, estado);
  }
  const { nota, corrida } = una.papel('Uno');
  assert.match(nota, /^Se pausó en orden: gastaba/);
  assert.deepEqual(una.corrida(corrida).vigilante, { paro: true, gastado: 201 });
});

test('lo programado espera en la fila hasta que se envía o se quita', async () => {
  const una = armarFila(['Uno'], 'exec sleep 600');
  una.fila('lanzar', '--papel', 'Uno');
  const que = ['--que', 'Arqueo', '--pedido', 'Haz el arqueo de caja'];
  const { id } = una.fila('programar', ...que, '--tras', 'uno', '--motivo', 'lo necesita');
  assert.throws(() => una.fila('programar', ...que, '--cuando', 'al rato'), /18:07/);
  const ruta = join(una.trabajo, '../fila/programados', `${id}.json`);
  const { tras, tras_papel, pedido, trabajo } = JSON.parse(readFileSync(ruta, 'utf8'));
  assert.deepEqual(
    [tras, tras_papel, pedido, trabajo],
    [una.papel('Uno').corrida, 'Uno', 'Haz el arqueo de caja', una.trabajo],
  );
  assert.equal(una.fila('programado', '--id', id, '--enviado', '--json').ok, true);
  assert.throws(() => readFileSync(ruta));
  assert.throws(() => una.fila('programado', '--id', '../compu', '--quitar'));
  una.fila('detener', '--motivo', 'Acabó la prueba.');
});

test('un papel se quita de la fila, espere o se esté haciendo, sin tocar a los demás', async () => {
  const una = armarFila(['Uno', 'Dos'], 'exec sleep 600');
  una.decir('compu', { tope: 1 });
  for (const papel of ['Uno', 'Dos']) una.fila('lanzar', '--papel', papel);
  await hasta(() => una.papel('Uno').estado === 'elaborando');
  for (const [papel, otro, sigue] of [
    ['Dos', 'Uno', 'elaborando'],
    ['Uno', 'Dos', 'pendiente'],
  ] as const) {
    una.fila('quitar', '--papel', papel);
    assert.deepEqual([una.papel(papel).estado, una.papel(otro).estado], ['pendiente', sigue]);
  }
  assert.throws(() => una.fila('quitar', '--papel', 'Uno'), /no está en la fila/);
});
