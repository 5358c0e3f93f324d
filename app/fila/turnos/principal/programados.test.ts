import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import {
  crearEncargos,
  type Encargo,
} from '../../../asistente/sesiones/principal/registro/encargos.ts';
import { anoPedido } from '../../../cimientos/nucleo/principal/ano.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { auditoria, compuDePrueba, SIN_ENCARGOS } from './de-prueba.ts';

test('lo programado toca a su hora o cuando su papel termina, aunque se haya cortado', async () => {
  const aqui = compuDePrueba();
  const trabajo = carpetaPasajera();
  const corrida = (id: string, estado: object) => {
    mkdirSync(join(trabajo, '_control', 'corridas', id), { recursive: true });
    const ruta = join(trabajo, '_control', 'corridas', id, 'estado.json');
    writeFileSync(ruta, JSON.stringify({ id, ...estado }));
  };
  corrida('cortada', { estado: 'interrumpida', siguio_en: 'otra' });
  corrida('otra', { estado: 'terminada' });
  corrida('viva', { estado: 'corriendo', pid: process.pid });
  corrida('muerta', { estado: 'corriendo', pid: 1 });
  corrida('vuelta', { estado: 'interrumpida', siguio_en: 'vuelta' });
  // Se detuvo y se pidió otra vez; el otro se quedó como estaba antes de esa corrida.
  const de = { ejercicio: '2026', rubro: '500' };
  corrida('2026-2', { ...de, estado: 'detenida', papel: 'Caja' });
  corrida('2026-3', { ...de, estado: 'terminada', papel: 'Caja' });
  corrida('2026-4', { ...de, estado: 'detenida', papel: 'Bancos' });
  const papeles = [
    { rubro: 500, nombre: 'Caja', corrida: '2026-3' },
    { rubro: 500, nombre: 'Bancos', corrida: '2026-1' },
  ];
  writeFileSync(
    join(trabajo, '_control', 'avance.json'),
    JSON.stringify({ ejercicios: { 2026: { papeles } } }),
  );

  const ahora = aqui.hora / 1000;
  const casos: Record<string, [object, estado: string | null, vencido: boolean]> = {
    a1: [{ cuando: ahora }, null, true],
    a2: [{ cuando: ahora + 1 }, null, false],
    b1: [{ tras: 'cortada', tras_papel: 'Bancos' }, 'termino', true],
    b2: [{ tras: 'cortada', cuando: ahora + 2 }, 'termino', false],
    b3: [{ tras: 'viva' }, 'corre', false],
    b4: [{ tras: 'muerta' }, 'detuvo', false],
    b5: [{ tras: 'vuelta' }, 'detuvo', false],
    b6: [{ tras: '..' }, 'detuvo', false],
    b7: [{ tras: '2026-2' }, 'termino', true],
    b8: [{ tras: '2026-4' }, 'detuvo', false],
  };
  for (const [id, [dato]] of Object.entries(casos))
    aqui.poner(`programados/${id}.json`, { id, trabajo, que: 'Hacer', ...dato });
  aqui.poner('programados/de-otra.json', { id: 'x', trabajo: '/otra', cuando: 1 });
  aqui.poner('programados/sin-hora.json', { id: 'y', trabajo });
  aqui.poner('programados/roto.json', '{"id"');

  const vistos = await aqui.abierta.claves.programados(trabajo);
  assert.deepEqual(
    Object.fromEntries(vistos.map(uno => [uno.id, [uno.trasEstado, uno.vencido]])),
    Object.fromEntries(Object.entries(casos).map(([id, [, ...suyo]]) => [id, suyo])),
  );
  assert.deepEqual(
    vistos.slice(-3).map(({ id }) => id),
    ['a1', 'a2', 'b2'],
  );
});

test('lo de una auditoría que no se ve se le dice a su asistente una sola vez', async () => {
  const dichos: string[] = [];
  /** Lo que mandaría la página, si la persona entra a esa auditoría mientras su asistente abre. */
  let mientras: string[] = [];
  let toma = false;
  const aqui = compuDePrueba(
    {},
    {
      asistentes: {
        async decirle(trabajo, { visible }) {
          const ejercicio = anoPedido(trabajo);
          mientras = await queda(trabajo);
          if (toma) dichos.push(`${trabajo}: ${visible}${ejercicio ? ` ${ejercicio}` : ''}`);
          return toma;
        },
        trabaja: () => false,
        encargos: SIN_ENCARGOS,
      },
    },
  );
  const [vista, otra] = ['/vista', '/otra'];
  const queda = async (trabajo: string) =>
    (await aqui.abierta.claves.programados(trabajo)).map(({ id }) => id);
  aqui.auditorias = [vista, otra].map(trabajo => auditoria(trabajo));
  aqui.estado.carpeta = vista;
  const poner = (id: string, mas: object) =>
    aqui.poner(`programados/${id}.json`, { id, que: 'Hacer caja', pedido: 'Haz.', ...mas });
  poner('de-otra', { trabajo: otra, cuando: 1, de: 'distancia', quien: 'Ana' });
  poner('de-vista', { trabajo: vista, cuando: 1 });
  poner('de-nadie', { trabajo: '/se-fue', cuando: 1 });
  poner('luego', { trabajo: otra, cuando: aqui.hora / 1000 + 60 });

  // Sin asistente que lo tome, se queda para la siguiente vuelta.
  await aqui.abierta.revisarProgramados();
  assert.deepEqual(await queda(otra), ['de-otra', 'luego']);
  toma = true;
  // Ni a quien le quitaron el acceso a su despacho.
  aqui.sinAcceso = true;
  await aqui.abierta.revisarProgramados();
  assert.deepEqual(dichos, []);
  aqui.sinAcceso = false;
  // El programa de la fila no contesta: su archivo sigue ahí, pero no se vuelve a mandar.
  aqui.contesta = async () => null;
  await aqui.abierta.revisarProgramados();
  await aqui.abierta.revisarProgramados();
  assert.deepEqual(dichos, [`${otra}: Hacer caja, desde el celular de Ana.`]);
  assert.deepEqual([mientras, await queda(otra)], [['luego'], ['luego']]);

  // De la abierta, en el año que no se ve.
  aqui.ejercicio = '2026';
  for (const ejercicio of ['2025', '2026'])
    poner(`de-${ejercicio}`, { trabajo: vista, ejercicio, cuando: 1 });
  const seVe = await aqui.abierta.claves.programados(vista, '2026');
  assert.deepEqual(seVe.map(({ id }) => id).sort(), ['de-2026', 'de-vista']);
  await aqui.abierta.revisarProgramados();
  assert.match(dichos[1]!, /^\/vista: Hacer caja, .+ 2025$/);
  assert.equal(dichos.length, 2);

  aqui.contesta = async () => ({ ok: true });
  aqui.pedido.length = 0;
  await aqui.abierta.revisarProgramados();
  assert.ok(aqui.pedido.includes('fila.py programado --id de-otra --enviado --json'));
  const { programado } = aqui.abierta.respuestas;
  for (const id of ['../x', ''])
    assert.deepEqual(await programado({ id, accion: 'quitar' }), { ok: false });
});

test('lo que el asistente dejó para un año que ya cerró su legajo no se pide; lo de una persona, sí', async () => {
  const dichos: string[] = [];
  const decirle = async (_: string, { visible }: { visible: string }) => dichos.push(visible) > 0;
  const asistentes = { decirle, trabaja: () => false, encargos: SIN_ENCARGOS };
  const aqui = compuDePrueba({}, { asistentes });
  const trabajo = carpetaPasajera();
  mkdirSync(join(trabajo, '_control'));
  const ejercicios = { 2025: { legajo: { cerrado: '2026-05-20' } }, 2026: {} };
  writeFileSync(join(trabajo, '_control', 'avance.json'), JSON.stringify({ ejercicios }));
  aqui.auditorias = [auditoria(trabajo)];
  aqui.contesta = async () => ({ ok: true });
  const poner = (id: string, ejercicio: string, mas = {}) => {
    const suyo = { id, trabajo, ejercicio, cuando: 1, que: id, pedido: 'Haz.', ...mas };
    aqui.poner(`programados/${id}.json`, suyo);
  };
  poner('suyo', '2025');
  poner('de-ana', '2025', { de: 'distancia', quien: 'Ana' });
  poner('abierto', '2026');
  const seVen = await aqui.abierta.claves.programados(trabajo, '2025');
  assert.deepEqual(
    seVen.map(({ id }) => id),
    ['de-ana'],
  );
  await aqui.abierta.revisarProgramados();
  assert.deepEqual(dichos.map(dicho => dicho.split(',')[0]).sort(), ['abierto', 'de-ana']);
  assert.ok(aqui.pedido.includes('fila.py programado --id suyo --quitar --json'));
});

test('lo que salió queda entre los encargos de su asistente, lo mande la vuelta o la página', async () => {
  const encargos: Encargo[] = [];
  const aqui = compuDePrueba(
    {},
    {
      asistentes: {
        decirle: async () => true,
        trabaja: () => false,
        encargos: () => ({
          anotar: async uno => void encargos.push(uno),
          asentar: async () => {},
          sePidio: async id => encargos.some(uno => uno.id === id),
        }),
      },
    },
  );
  aqui.contesta = async () => null;
  const poner = (id: string, trabajo: string, mas = {}) =>
    aqui.poner(`programados/${id}.json`, { id, trabajo, cuando: 1, que: id, pedido: id, ...mas });
  poner('suyo', '/a', { ejercicio: '2025' });
  poner('vista', '/vista', { de: 'distancia' });
  aqui.auditorias = ['/a', '/vista'].map(trabajo => auditoria(trabajo));
  aqui.estado.carpeta = '/vista';
  await aqui.abierta.revisarProgramados();
  await aqui.abierta.respuestas.programado({ id: 'vista', accion: 'enviado' });
  const sabido = encargos.map(({ texto, ...uno }) => [texto?.split('\n')[0], uno]);
  assert.deepEqual(sabido, [
    ['suyo', { id: 'suyo', trabajo: '/a', ejercicio: '2025', suyo: true }],
    ['vista', { id: 'vista', trabajo: '/vista', ejercicio: null, suyo: false }],
  ]);
  // Todo se apagó antes de quitarlos de la lista: nadie los pide otra vez por estar en ella.
  aqui.abierta = aqui.abrir();
  for (const trabajo of ['/a', '/vista'])
    assert.deepEqual(await aqui.abierta.claves.programados(trabajo), []);
  await aqui.abierta.revisarProgramados();
  assert.equal(encargos.length, 2);
});

test('el que la persona adelantó y él ya acabó no se pide otra vez aunque Varemo muera enseguida', async () => {
  const datos = carpetaPasajera();
  const abrir = () =>
    crearEncargos({
      datos,
      trabaja: () => false,
      quedoAMedias: () => false,
      decirle: async () => true,
      conocidas: () => ['/a'],
      sePuede: () => true,
      ahora: Date.now,
    });
  const encargos = abrir();
  const asistentes = { decirle: async () => true, trabaja: () => false, encargos: () => encargos };
  const aqui = compuDePrueba({}, { asistentes });
  aqui.auditorias = [auditoria('/a')];
  aqui.contesta = async () => ({ ok: true });
  const cuando = aqui.hora / 1000 + 3600;
  aqui.poner('programados/ya.json', { id: 'ya', trabajo: '/a', cuando, que: 'ya', pedido: 'Haz.' });
  await aqui.abierta.respuestas.programado({ id: 'ya', accion: 'enviado' });
  assert.equal(await encargos.sePidio('ya'), true);
  assert.equal(await abrir().quedo('ya'), false);
});
