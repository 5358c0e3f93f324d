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
    await hasta(() => una.fila('ver').corriendo.length === 0);
    const quedo = una.papel('Uno');
    assert.deepEqual(
      [quedo.estado, una.corrida(quedo.corrida).estado],
      [papel, corrida],
      asistente,
    );
    assert.ok(quedo.nota);
  }
});

test('corregir parte de lo entregado, y lo que se reemplaza se conserva', async () => {
  const una = armarFila(
    ['Uno'],
    `echo y esto >> "{mesa}/Uno (AGENTE).md"; echo '{"type": "result", "result": "Listo."}'`,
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
