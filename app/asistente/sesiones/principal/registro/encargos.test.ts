/*
 * Exercises crearEncargos against a fake computer: a temporary folder, a clock moved by hand, and
 * flags that the callbacks read live. Each scenario records orders, ends or interrupts the
 * assistant's turn, lets minutes pass and compares what gets asked again. A restart is simulated
 * by building a new instance over the same folder, so what survives it has to come from disk. The
 * last test builds its own instance, to feed it a file saved in another shape.
 */
import assert from 'node:assert/strict';
import { mkdirSync, rmdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { anoPedido } from '../../../../cimientos/nucleo/principal/ano.ts';
import { carpetaPasajera } from '../../../../cimientos/nucleo/principal/archivos.ts';
import { crearEncargos } from './encargos.ts';

function compu() {
  const datos = carpetaPasajera();
  const aqui = {
    datos,
    hora: 0,
    trabaja: false,
    aMedias: false,
    sePuede: true,
    dichos: [] as string[],
    encargos: null as unknown as ReturnType<typeof crearEncargos>,
    abrir() {
      // A restart loses the turn in progress without settling it, while the clock, the folder and
      // sePuede carry over.
      Object.assign(aqui, { trabaja: false, aMedias: false });
      aqui.encargos = crearEncargos({
        datos,
        trabaja: () => aqui.trabaja,
        quedoAMedias: () => aqui.aMedias,
        async decirle(trabajo, { texto, visible }) {
          assert.equal(visible, '', 'su burbuja ya se puso');
          // Keeps the first line of the text plus the year anoPedido gives for the job during the
          // call: "Encargo 2025" with a year, just "Uno" without one.
          aqui.dichos.push([texto.split('\n')[0], anoPedido(trabajo)].filter(Boolean).join(' '));
          // Asking again starts a turn, so a test must call acaba before the next order can go
          // out.
          aqui.trabaja = true;
          return true;
        },
        conocidas: () => ['/a'],
        sePuede: () => aqui.sePuede,
        ahora: () => aqui.hora,
      });
    },
    /** Se le pide, y empieza. */
    async encargar(texto: string, mas = {}) {
      aqui.trabaja = true;
      // The text doubles as the id, and mas goes last so that a test can replace the job or the
      // year.
      await aqui.encargos.anotar({ id: texto, trabajo: '/a', ejercicio: null, texto, ...mas });
    },
    /** Acaba su turno; `aMedias`, si Claude no contestó. */
    async acaba(aMedias = false) {
      // The flags change before settling because the callbacks read them at the moment they are
      // called.
      Object.assign(aqui, { trabaja: false, aMedias });
      await aqui.encargos.asentar();
    },
    /** Lo que se le vuelve a pedir pasados esos minutos. */
    async pasan(minutos: number) {
      aqui.hora += minutos * 60_000;
      await aqui.encargos.repetir();
      // Emptying the list while returning it makes each call report just the requests made since
      // the previous one.
      return aqui.dichos.splice(0);
    },
  };
  aqui.abrir();
  return aqui;
}

type Compu = ReturnType<typeof compu>;

/** Cómo se corta lo que se le pidió, y si se le pide otra vez. */
const CASOS: Record<string, [corta: (aqui: Compu) => unknown, otraVez: boolean]> = {
  'lo acabó, o la persona se lo detuvo': [aqui => aqui.acaba(), false],
  'se acabó el límite': [aqui => aqui.acaba(true), true],
  'se acabó el límite, y la persona pidió otra cosa que sí se contestó': [
    async aqui => {
      // The second turn ends well, yet that must not count as an answer to the order the limit cut
      // short.
      await aqui.acaba(true);
      aqui.trabaja = true;
      await aqui.acaba();
    },
    true,
  ],
  'Varemo murió a media tarea': [aqui => aqui.abrir(), true],
  'se acabó el límite, y Varemo se cerró': [
    async aqui => {
      await aqui.acaba(true);
      aqui.abrir();
    },
    true,
  ],
  'lo acabó, y Varemo murió mientras hacía otra cosa': [
    async aqui => {
      await aqui.acaba();
      aqui.trabaja = true;
      aqui.abrir();
    },
    false,
  ],
};

test('lo que el asistente no acabó se le pide otra vez, una sola; lo demás, no', async () => {
  for (const [caso, [cortar, otraVez]] of Object.entries(CASOS)) {
    const aqui = compu();
    await aqui.encargar('Encargo', { ejercicio: '2025' });
    // An hour passes with the turn still open, and nothing may be repeated.
    assert.deepEqual(await aqui.pasan(60), [], caso);
    await cortar(aqui);
    aqui.sePuede = false;
    // While sePuede says no, the order has to wait without being lost: the same wait, once
    // allowed, brings it out.
    assert.deepEqual(await aqui.pasan(60), [], caso);
    aqui.sePuede = true;
    assert.deepEqual(await aqui.pasan(60), otraVez ? ['Encargo 2025'] : [], caso);
    await aqui.acaba();
    assert.deepEqual(await aqui.pasan(600), [], caso);
    aqui.abrir();
    assert.deepEqual(await aqui.pasan(600), [], caso);
  }
});

test('si dejó varios, se le piden de uno en uno: que la persona detenga uno no le quita los demás', async () => {
  const aqui = compu();
  for (const uno of ['Uno', 'Dos', 'Tres']) await aqui.encargar(uno);
  aqui.abrir();
  const pedidos: string[] = [];
  // Five rounds for three orders: the two spare ones would reveal a repeated request.
  for (let vez = 0; vez < 5; vez++) {
    pedidos.push(...(await aqui.pasan(1)));
    await aqui.acaba();
  }
  assert.deepEqual(pedidos, ['Uno', 'Dos', 'Tres']);
});

test('lo que ya acabó no se le pide otra vez por venir de nuevo, ni lo de una auditoría que se quitó', async () => {
  const aqui = compu();
  await aqui.encargar('Hecho');
  await aqui.acaba();
  assert.equal(await aqui.encargos.sePidio('Hecho'), true);
  await aqui.encargar('Quitado');
  await aqui.acaba(true);
  await aqui.encargos.soltar('/a');
  aqui.abrir();
  assert.deepEqual(await aqui.pasan(60), []);
});

test('lo que le faltaba a la auditoría que cambió de carpeta se le pide en la de hoy', async () => {
  const aqui = compu();
  await aqui.encargar('Lo que pidió el socio', { trabajo: '/de antes' });
  await aqui.acaba(true);
  // Only "/a" is a known job here, so the order can come out only if it moved to that folder.
  await aqui.encargos.soltar('/de antes', '/a');
  aqui.abrir();
  assert.deepEqual(await aqui.pasan(60), ['Lo que pidió el socio']);
});

test('mientras Claude no contesta se insiste cada vez con más calma', async () => {
  const aqui = compu();
  for (const uno of ['Uno', 'Dos']) await aqui.encargar(uno);
  const pedidos: number[] = [];
  for (let minuto = 0; minuto < 160; minuto += 10) {
    await aqui.acaba(true);
    if ((await aqui.pasan(10)).length > 0) pedidos.push(minuto);
  }
  // Each figure is the minute before the ten that pass, so the requests go out at 20, 40, 80 and
  // 160: the gaps double, from 20 to 40 to 80.
  assert.deepEqual(pedidos, [10, 30, 70, 150]);
});

test('lo que guardó una versión de antes se lee; lo que él dejó para un año ya cerrado no se repite', async () => {
  const aqui = compu();
  const trabajo = join(aqui.datos, 'Añil');
  mkdirSync(join(trabajo, '_control'), { recursive: true });
  const ejercicios = { 2025: { legajo: { cerrado: '2026-05-20' } }, 2026: {} };
  writeFileSync(join(trabajo, '_control/avance.json'), JSON.stringify({ ejercicios }));
  const deAntes = (id: string, ejercicio: string, de: string | null, suya = 'Añil') => ({
    id,
    trabajo: `/mnt/c/${suya}`,
    ejercicio,
    de,
    pedido: id,
    cuando: 1,
  });
  const guardados = [
    deAntes('sin su disco', '2026', null, 'Se fue'),
    deAntes('suyo', '2025', null),
    deAntes('de Ana', '2025', 'distancia'),
    deAntes('abierto', '2026', null),
  ];
  // Al abrir no se deja leer.
  const archivo = join(aqui.datos, 'sin_contestar.json');
  // A folder in the file's place makes the read fail. Settling must survive that and leave it
  // empty, or rmdirSync would throw.
  mkdirSync(archivo);
  const dichos: string[] = [];
  const { asentar, repetir } = crearEncargos({
    datos: aqui.datos,
    trabaja: () => false,
    quedoAMedias: () => false,
    decirle: async (_, { texto }) => dichos.push(texto.split('\n')[0]!) > 0,
    conocidas: () => [join(aqui.datos, 'Se fue'), trabajo],
    comoAqui: carpeta => join(aqui.datos, carpeta.replace('/mnt/c/', '')),
    sePuede: () => true,
    ahora: () => 0,
  });
  await asentar();
  rmdirSync(archivo);
  writeFileSync(archivo, JSON.stringify(guardados));
  for (const _ of guardados) await repetir();
  // "suyo" is dropped because 2025 is closed, but "de Ana", same year, stays because its "de"
  // isn't null. "sin su disco" belongs to a known job whose folder doesn't exist, and must not
  // block the ones behind it.
  assert.deepEqual(dichos, ['de Ana', 'abierto']);
});
