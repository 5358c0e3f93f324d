import assert from 'node:assert/strict';
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import { rutaDePowerShell } from '../../../../../escritorio/powershell.ts';
import { carpetaPasajera } from '../../../../cimientos/nucleo/principal/archivos.ts';
import { crearEnergia } from './energia.ts';
import { crearRedDeAhora, deMac, type LecturaDeRed } from './red.ts';

const CASA = { red: 'gw:casa', caro: false, fresca: true };
const CELULAR = { red: 'gw:cel', caro: false, fresca: true };

function laptop(red: LecturaDeRed & { fresca: boolean } = CASA) {
  const datos = carpetaPasajera();
  const aqui = {
    red,
    antesDeLaRed: async () => {},
    preguntas: [] as (string | null)[],
    notificado: [] as string[],
    guardado: () => JSON.parse(readFileSync(join(datos, 'energia.json'), 'utf8')),
    /** Ya no se puede guardar nada. */
    estorbar() {
      rmSync(join(datos, 'energia.json'));
      mkdirSync(join(datos, 'energia.json', 'ocupada'), { recursive: true });
    },
    energia: crearEnergia({
      datos,
      mac: true,
      async redDeAhora(): Promise<LecturaDeRed & { fresca: boolean }> {
        const { red } = aqui;
        await aqui.antesDeLaRed();
        return red;
      },
      hayPapeles: async () => true,
      hayVentana: () => true,
      decir: pregunta => void aqui.preguntas.push(pregunta?.cual ?? null),
      notificar: ({ texto }) => void aqui.notificado.push(texto),
      alCambiar: () => {},
    }),
    con: (enPila: boolean, nivel = 0.62) => aqui.energia.respuestas.pila({ enPila, nivel }),
    contesta: (cual: 'pila' | 'datos' | 'red', valor: string) =>
      aqui.energia.respuestas.responderEnergia({ cual, valor }),
    tope: () => aqui.energia.freno()?.tope ?? null,
  };
  return aqui;
}

test('con pila se pregunta una vez, y la respuesta vale hasta que vuelve la luz', async () => {
  const aqui = laptop();
  await aqui.contesta('red', 'casa');
  await aqui.con(false);
  assert.deepEqual(aqui.preguntas, ['red'], 'la red nueva no frena nada');
  await aqui.contesta('red', 'casa');
  await aqui.con(true);
  assert.deepEqual([aqui.tope(), aqui.notificado], [1, ['con pila: un papel a la vez']]);
  await aqui.con(true, 0.39);
  await aqui.energia.revisarEnergia();
  assert.equal(aqui.tope(), 0);
  await aqui.contesta('pila', 'seguir');
  assert.equal(aqui.tope(), null);
  await aqui.con(false);
  await aqui.con(true);
  assert.equal(aqui.tope(), 1, 'la siguiente vez se vuelve a preguntar');
  await aqui.con(false);
  assert.deepEqual(aqui.preguntas, ['red', 'pila', 'pila', null]);
});

test('sin poder revisar la red vale lo de antes, y lo contestado no se pierde mientras', async () => {
  const aqui = laptop(CELULAR);
  await aqui.energia.revisarEnergia();
  await aqui.contesta('red', 'datos');
  assert.deepEqual([aqui.tope(), aqui.preguntas], [0, ['red', 'datos']]);
  // La respuesta llega mientras una revisión espera a la red.
  let seguir = () => {};
  aqui.antesDeLaRed = () => new Promise<void>(listo => (seguir = listo));
  const lenta = aqui.energia.revisarEnergia();
  const soltar = seguir;
  aqui.antesDeLaRed = async () => {};
  await aqui.contesta('datos', 'esperar');
  soltar();
  await lenta;
  assert.deepEqual([aqui.tope(), aqui.guardado().datos], [0, 'esperar']);
  aqui.red = { red: null, caro: false, fresca: false };
  await aqui.energia.revisarEnergia();
  assert.equal(aqui.guardado().datos, 'esperar');
  aqui.red = CASA;
  await aqui.energia.revisarEnergia();
  assert.deepEqual([aqui.tope(), aqui.guardado().datos], [null, undefined]);
});

test('«¿Esta red es de datos?» se contesta por la red de la que se preguntó', async () => {
  const aqui = laptop(CASA);
  await aqui.energia.revisarEnergia();
  aqui.red = CELULAR;
  await aqui.contesta('red', 'casa');
  assert.deepEqual(aqui.guardado().redes, { 'gw:casa': 'casa' });
  assert.equal(await aqui.contesta('otra' as never, 'casa'), false);

  // La que no se pudo guardar se vuelve a preguntar.
  await aqui.energia.revisarEnergia();
  aqui.preguntas.length = 0;
  aqui.estorbar();
  await aqui.contesta('red', 'casa');
  assert.deepEqual(aqui.preguntas, ['red']);
});

test('en la Mac la red se reconoce por su módem; sin él no se sabe nada', async () => {
  const correr = (gateway: string, arp: string) => (programa: string) =>
    Promise.resolve({ codigo: 0, salida: programa.endsWith('route') ? gateway : arp });
  const casos: [string, string, [boolean, boolean] | null][] = [
    ['    gateway: 192.168.1.1\n', '? (192.168.1.1) at 0:1b:2C:3:4:5 on en0', [true, false]],
    ['    gateway: 172.20.10.1\n', '? (172.20.10.1) at 0:1b:2C:3:4:5 on en0', [true, true]],
    ['    gateway: 172.20.10.1\n', '', [false, true]],
    ['    gateway: 192.168.1.1\n', '', null],
    ['', '', null],
  ];
  for (const [gateway, arp, sabido] of casos) {
    const red = await deMac(correr(gateway, arp));
    assert.deepEqual(red && [/^gw:[\da-f]{12}$/.test(red.red ?? ''), red.caro], sabido, gateway);
  }
});

test('al pasarse al internet del celular ya no vale lo que se leyó en la casa hace un minuto', {
  skip: process.platform === 'win32',
}, async () => {
  const entorno = { SystemRoot: carpetaPasajera() };
  const powershell = rutaDePowerShell(entorno);
  mkdirSync(dirname(powershell), { recursive: true });
  const cuesta = (costo: number) =>
    writeFileSync(powershell, `#!/bin/sh\necho ${costo}\n`, { mode: 0o755 });
  let direccion = '192.168.1.70';
  const redDeAhora = crearRedDeAhora({ plataforma: 'win32', entorno }, Date.now, () => direccion);
  cuesta(1);
  assert.equal((await redDeAhora()).caro, false);
  cuesta(3);
  assert.equal((await redDeAhora()).caro, false, 'en la misma red no se pregunta a cada rato');
  direccion = '172.20.10.2';
  assert.equal((await redDeAhora()).caro, true);
});
