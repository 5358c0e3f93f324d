import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { CloudConfig } from '../../../cimientos/nube/comun/registros.ts';
import type { AuditListEntry } from '../../../cimientos/nucleo/comun/registros.ts';
import { crearDespacho } from './despacho.ts';

const entrada = (empresa: string, mas: Partial<AuditListEntry> = {}) =>
  ({
    trabajo: `/v/${empresa}`,
    empresa,
    identidad: empresa,
    ejercicios: ['2025', '2026'],
    existe: true,
    prueba: false,
    ...mas,
  }) as AuditListEntry;

function preparar(lista: AuditListEntry[]) {
  const a = {
    lista,
    config: {} as CloudConfig | null,
    seLeyo: true,
    corridas: [] as string[],
    anunciadas: 0,
    /** Cuántas veces cambió lo que dice la lista. */
    avisos: 0,
    /** Lo que contesta cada acción. */
    dice: { lista: { auditorias: [] }, anunciar: { ok: true } } as Record<string, object>,
    /** Mientras no se suelte, el programa sigue esperando a la nube. */
    espera: Promise.resolve(),
  };
  const despacho = crearDespacho({
    configNube: async () => a.config,
    seLeyo: () => a.seLeyo,
    auditorias: async () => ({ actual: null, auditorias: a.lista }),
    alAnunciar: () => a.anunciadas++,
    avisarAuditorias: () => a.avisos++,
    anotar: () => {},
    async programa(_, [accion = '', , ...args]) {
      a.corridas.push([accion, ...args.filter(arg => arg !== '--trabajo')].join(' '));
      await a.espera;
      return { codigo: 0, salida: JSON.stringify(a.dice[accion]) };
    },
  });
  return Object.assign(a, despacho);
}

test('se anuncian todas, y cuáles no se pueden leer; lo que cambia mientras la nube contesta sale enseguida', async () => {
  const a = preparar([
    entrada('Añil'),
    entrada('De prueba', { prueba: true }),
    entrada('Perdida', { existe: false }),
    entrada('Sin permiso', { falla: 'permiso' }),
  ]);
  let soltar = () => {};
  a.espera = new Promise(listo => {
    soltar = listo;
  });
  const dos = [a.anunciarAuditorias(), a.anunciarAuditorias()];
  soltar();
  assert.deepEqual(await Promise.all(dos), [{ ok: true }, { ok: true }]);
  const ausentes = '--ausente=/v/Perdida --ausente=/v/Sin permiso';
  assert.deepEqual(a.corridas.splice(0), [`anunciar /v/Añil ${ausentes}`]);

  a.espera = new Promise(listo => {
    soltar = listo;
  });
  const uno = a.anunciarAuditorias();
  await new Promise(listo => setImmediate(listo));
  a.lista = [...a.lista, entrada('Beta')];
  void a.anunciarAuditorias();
  soltar();
  await uno;
  assert.deepEqual(a.corridas.splice(0), [
    `anunciar /v/Añil ${ausentes}`,
    `anunciar /v/Añil /v/Beta ${ausentes}`,
  ]);
  assert.equal(a.anunciadas, 3);

  // Quien se une halla en la carpeta de su equipo la seña de los demás mientras se anuncia: sale aunque la lista diga lo mismo.
  const otro = a.anunciarAuditorias();
  void a.anunciarAuditorias({ siempre: true });
  void a.anunciarAuditorias();
  await otro;
  assert.equal(a.corridas.splice(0).length, 2);

  a.lista = [];
  await a.anunciarAuditorias();
  assert.deepEqual(a.corridas.splice(0), ['anunciar'], 'quitar la última también se dice');
  a.seLeyo = false;
  assert.equal(await a.anunciarAuditorias(), null);
  Object.assign(a, { seLeyo: true, config: null });
  assert.equal(await a.anunciarAuditorias(), null);
  assert.deepEqual(a.corridas, [], 'con la lista dañada o sin nube no se dice nada');
});

test('lo que la nube no alcanzó a saber se le dice otra vez, y una sola', async () => {
  const a = preparar([entrada('Añil')]);
  a.dice.anunciar = { ok: false, error: 'No contesta.' };
  await a.anunciarAuditorias();
  a.dice.anunciar = { ok: true };
  for (let vez = 0; vez < 3; vez++) await a.anunciarLoQueFalto();
  assert.equal(a.corridas.length, 2);
  // De una carpeta que no contesta se dice lo que ya se sabía; en cuanto vuelve, lo de hoy, y una sola vez.
  a.lista = [entrada('Añil'), entrada('Callada', { falla: 'callada' })];
  a.corridas.length = 0;
  await a.anunciarAuditorias();
  await a.anunciarLoQueFalto();
  a.lista = [entrada('Añil'), entrada('Callada')];
  for (let minuto = 0; minuto < 2; minuto++) await a.anunciarLoQueFalto();
  assert.deepEqual(a.corridas, [
    'anunciar /v/Añil --ausente=/v/Callada',
    'anunciar /v/Añil /v/Callada',
  ]);
  // Al unirse a la nube mientras se veía que no había.
  Object.assign(a, { config: null, lista: [entrada('Añil')] });
  const antes = a.anunciarAuditorias();
  a.config = {} as CloudConfig;
  void a.anunciarAuditorias();
  await antes;
  assert.equal(a.corridas.length, 3);
});

test('la lista se pregunta a lo más cada minuto, se olvida al anunciar y no trae lo que no tiene forma', async () => {
  const a = preparar([entrada('Añil')]);
  const ver = async (forzar = false) =>
    (await a.respuestas.auditoriasDelDespacho(forzar)).map(una => `${una.nombre} ${una.ejercicio}`);
  a.dice.lista = {
    ok: true,
    auditorias: [
      { nombre: 'Beta', ejercicio: 2026, personas: ['Ana', 3], carpetas: 'x' },
      { nombre: '', ejercicio: '2026' },
      { nombre: 'Sin año' },
      null,
    ],
  };
  const todas = ['Añil 2026', 'Añil 2025', 'Beta 2026'];
  assert.deepEqual(await ver(), todas);
  a.dice.lista = { ok: false, razon: 'error' };
  assert.deepEqual(await ver(), todas);
  assert.equal(a.corridas.length, 1);
  await a.anunciarAuditorias();
  assert.deepEqual(await ver(), todas, 'sin respuesta queda lo último que se supo');
  a.config = { licencia: 'de otro despacho' } as CloudConfig;
  assert.deepEqual(await ver(), ['Añil 2026', 'Añil 2025']);
  assert.equal(a.corridas.length, 4);
});

test('si la nube no contesta, que no haya ninguna no es que no se lleven', async t => {
  const a = preparar([]);
  for (const ok of [false, true]) {
    a.dice.lista = { ok, auditorias: [] };
    assert.deepEqual(await a.delDespacho({ vale: 0 }), []);
    assert.equal(a.seSupoDelDespacho(), ok);
  }
  // Quien se conforma con lo de hace una hora tampoco se queda una hora sin saber.
  const desde = Date.now();
  for (const [ok, corridas] of [
    [true, 1],
    [false, 2],
  ] as const) {
    Object.assign(a, { corridas: [], dice: { lista: { ok, auditorias: [] } } });
    t.mock.method(Date, 'now', () => desde);
    await a.delDespacho({ vale: 0 });
    t.mock.method(Date, 'now', () => desde + 120_000);
    await a.delDespacho({ vale: 3_600_000 });
    assert.equal(a.corridas.length, corridas);
  }
});

test('de la que otros llevan aparte lo dice la lista, que se entera al anunciarla', async () => {
  const a = preparar([entrada('Añil')]);
  a.dice.anunciar = { ok: true, aparte: { '/v/Añil': { 2026: ['Ana Solís'] } } };
  for (let vez = 0; vez < 2; vez++) await a.anunciarAuditorias();
  assert.deepEqual([a.laLlevanAparte('/v/Añil'), a.avisos], [{ 2026: ['Ana Solís'] }, 1]);
  a.dice.anunciar = { ok: false };
  await a.anunciarAuditorias();
  assert.equal(a.avisos, 1, 'sin respuesta, lo que se sabía');
  a.dice.anunciar = { ok: true };
  await a.anunciarAuditorias();
  assert.deepEqual([a.laLlevanAparte('/v/Añil'), a.avisos], [undefined, 2]);
});
