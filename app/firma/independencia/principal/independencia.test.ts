import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { CADA, crearIndependencia } from './crear.ts';

type Responder = (dicho: object | string) => void;

function armar(abierta = () => '/a', hayNube = () => true, ano = () => '2026') {
  const esperan: Responder[] = [];
  const vueltas: string[] = [];
  const suya = crearIndependencia({
    abierta: abierta as () => Trabajo,
    conocida: ((cual: unknown) => cual === '/a') as never,
    configNube: async () => (hayNube() ? { url: '', licencia: '', compu: null } : null),
    persona: async () => '',
    registro: { anoSabido: ano },
    alTraer: () => vueltas.push('panel'),
    programa: () =>
      new Promise(listo =>
        esperan.push(dicho =>
          listo(
            typeof dicho === 'string'
              ? { codigo: 1, salida: dicho }
              : { codigo: 0, salida: JSON.stringify(dicho) },
          ),
        ),
      ),
  });
  const respiro = () => new Promise(listo => setImmediate(listo));
  return { ...suya, esperan, respiro, vueltas };
}

test('se pregunta cada 10 minutos; lo que alguien pide ahora sale después de lo que iba en camino', async t => {
  t.mock.timers.enable({ apis: ['Date'], now: Date.parse('2026-10-09T18:00:00Z') });
  const { ponerIndependenciaEnLaAuditoria: poner, respuestas, esperan, respiro } = armar();
  const revisar = () => respuestas.independenciaRevisar({ trabajo: '/a' as Trabajo });
  const primera = poner();
  await poner();
  const forzada = revisar();
  await respiro();
  assert.equal(esperan.length, 1, 'la respuesta de antes no puede llegar después de la nueva');
  esperan[0]!({ ok: true });
  await primera;
  await respiro();
  esperan[1]!('No se pudo llegar a la nube.');
  assert.deepEqual(await forzada, { error: 'No se pudo llegar a la nube.' });

  // La que alguien pidió y no se pudo no espera 10 minutos, ni la que no supo quién más la lleva.
  for (const dicho of [{ ok: true, otra_vez: true }, { ok: true }]) {
    const otra = poner();
    await respiro();
    esperan.at(-1)!(dicho);
    await otra;
  }
  assert.equal(esperan.length, 4);
  await poner();
  t.mock.timers.tick(CADA);
  void poner();
  await respiro();
  assert.equal(esperan.length, 5);
  esperan[4]!({ sin_ruta: true });
  const sinRuta = revisar();
  await respiro();
  await respiro();
  esperan[5]!({ sin_ruta: true });
  assert.match(((await sinRuta) as { error: string }).error, /todavía no trae la independencia/);
});

test('una amenaza anotada se sabe también en la auditoría que se abre enseguida', async () => {
  let abierta = '/b';
  const { ponerIndependenciaEnLaAuditoria, cambioLaIndependencia, esperan, respiro, vueltas } =
    armar(() => abierta);
  const poner = async () => {
    void ponerIndependenciaEnLaAuditoria();
    await respiro();
    esperan.at(-1)!({ ok: true });
    await respiro();
  };
  await poner();
  abierta = '/a';
  await poner();
  cambioLaIndependencia();
  await respiro();
  assert.equal(esperan.length, 3);
  // El panel la lee en cuanto llega, y no hasta su siguiente vuelta.
  esperan[2]!({ ok: true });
  await respiro();
  assert.equal(vueltas.length, 3);
  abierta = '/b';
  await poner();
  assert.equal(esperan.length, 4);
});

test('la del año que se acaba de abrir se pregunta enseguida: se quedaba la de cuando se fechó el anterior', async () => {
  let ano = '2025';
  const { ponerIndependenciaEnLaAuditoria, esperan, respiro } = armar(
    undefined,
    undefined,
    () => ano,
  );
  const primera = ponerIndependenciaEnLaAuditoria();
  await respiro();
  esperan[0]!({ ok: true, cambio: false });
  await primera;
  await ponerIndependenciaEnLaAuditoria();
  ano = '2026';
  void ponerIndependenciaEnLaAuditoria();
  await respiro();
  assert.equal(esperan.length, 2);
});

test('a quien entra a su despacho con la auditoría abierta se le pregunta enseguida', async () => {
  let entro = false;
  const { ponerIndependenciaEnLaAuditoria, esperan, respiro } = armar(undefined, () => entro);
  await ponerIndependenciaEnLaAuditoria();
  entro = true;
  void ponerIndependenciaEnLaAuditoria();
  await respiro();
  assert.equal(esperan.length, 1);
});

test('también se pregunta por las que nadie ve, una a la vez: su semana dice si ya se pueden fechar', async t => {
  t.mock.timers.enable({ apis: ['Date'], now: Date.parse('2026-10-09T18:00:00Z') });
  const { ponerlaEnOtra, esperan, respiro } = armar();
  const cuantas = async () => {
    void ponerlaEnOtra(['/a', '/b', '/c']);
    await respiro();
    return esperan.length;
  };
  assert.deepEqual([await cuantas(), await cuantas(), await cuantas()], [1, 2, 2]);
  t.mock.timers.tick(60 * 60_000);
  for (const contestar of esperan) contestar({ ok: true });
  await respiro();
  assert.equal(await cuantas(), 3);
});
