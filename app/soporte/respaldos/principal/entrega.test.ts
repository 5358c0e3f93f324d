import assert from 'node:assert/strict';
import { spawnSync } from 'node:child_process';
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  writeFileSync,
} from 'node:fs';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { CARPETA, entregar, paraWindows } from './entrega.ts';

const todas = carpetaPasajera();
const pieza = (letra: string) => `piezas/${letra.repeat(2)}/${letra.repeat(32)}.vrm`;
const DIA = 'instantaneas/20261112-031000.vrm';
const AYER = 'instantaneas/20261111-031000.vrm';

function armada() {
  const casa = mkdtempSync(join(todas, 'e-'));
  const raiz = join(casa, 'varemo-respaldo');
  const [de, a] = [join(raiz, 'una'), join(casa, CARPETA, 'Compu', 'una')];
  const poner = (ruta: string, dicho = 'nuevo') => {
    mkdirSync(dirname(ruta), { recursive: true });
    writeFileSync(ruta, dicho);
  };
  poner(join(de, pieza('a')));
  poner(join(de, DIA));
  return { casa, raiz, de, a, poner, esta: (ruta: string) => existsSync(join(a, ruta)) };
}

test('pone lo nuevo en su lugar y quita lo que sobra, nada más', async () => {
  const { casa, raiz, de, a, poner, esta } = armada();
  poner(join(de, `${pieza('b')}.parcial`));
  poner(join(de, 'suelto.txt'));
  poner(join(a, pieza('a')), 'la que ya estaba');
  poner(join(a, DIA), 'la de antes');
  for (const vieja of [pieza('c'), AYER]) poner(join(a, vieja));
  poner(join(casa, 'importante.txt'));
  const borrar = [pieza('c'), AYER, '../../../importante.txt', 'LEEME.txt'];
  const hecha = await entregar({ de, a, borrar, leeme: 'Léeme' }, { raiz });
  assert.deepEqual(hecha, { ok: true, pasados: 2, borrados: 2 });
  assert.equal(readFileSync(join(a, pieza('a')), 'utf8'), 'la que ya estaba');
  assert.equal(readFileSync(join(a, DIA), 'utf8'), 'nuevo');
  assert.ok(!esta(AYER) && !esta(pieza('c')) && !esta('suelto.txt') && !existsSync(de));
  assert.ok(existsSync(join(casa, 'importante.txt')));
  assert.equal(readFileSync(join(casa, CARPETA, 'LEEME.txt'), 'utf8'), 'Léeme');
});

test('una instantánea que no se deja borrar conserva sus piezas', async () => {
  const { raiz, de, a, poner, esta } = armada();
  // Una carpeta con ese nombre no se borra como archivo.
  poner(join(a, AYER, 'abierta'));
  poner(join(a, pieza('c')));
  const hecha = await entregar({ de, a, borrar: [pieza('c'), AYER] }, { raiz });
  assert.deepEqual(hecha, { ok: true, pasados: 2, borrados: 0 });
  assert.ok(esta(pieza('c')));
});

test('si no cabe en el otro disco, no lo deja lleno ni se queda en el de la compu', async t => {
  const { raiz, de, a, poner } = armada();
  mkdirSync(a, { recursive: true });
  const monta = ['-t', 'tmpfs', '-o', 'size=1m', 'tmpfs', a];
  if (spawnSync('mount', monta).status !== 0) return t.skip('aquí no se puede montar un disco');
  try {
    poner(join(a, pieza('0')), 'de antes');
    for (const letra of ['b', 'c']) poner(join(de, pieza(letra)), 'x'.repeat(700_000));
    const hecha = await entregar({ de, a }, { raiz });
    assert.deepEqual(hecha, { ok: false, codigo: 'ENOSPC', paso: 'al pasar' });
    const quedan = readdirSync(a, { recursive: true, encoding: 'utf8' });
    assert.deepEqual(
      quedan.filter(una => una.endsWith('.vrm')),
      [pieza('0')],
    );
    assert.equal(existsSync(de), false);
  } finally {
    spawnSync('umount', [a]);
  }
});

test('lo que no es de un respaldo no se toca, y lo que el sistema niega se dice con su código', async () => {
  const { casa, raiz, de, a, poner } = armada();
  const rutas = { ok: false, codigo: 'RUTAS', paso: 'al leer' };
  for (const rara of [
    { de: raiz, a },
    { de: casa, a },
    { de, a: join(casa, 'Otra/x/y') },
    { de: '', a },
  ])
    assert.deepEqual(await entregar(rara, { raiz }), rutas);
  assert.deepEqual(readdirSync(casa), ['varemo-respaldo']);
  poner(join(casa, CARPETA), 'no es una carpeta');
  const negada = await entregar({ de, a }, { raiz });
  assert.equal(negada.ok, false);
  assert.match(JSON.stringify(negada), /"codigo":"(ENOTDIR|EEXIST)","paso":"al crear"/);
  assert.ok(!existsSync(de), 'lo que no llegó no se queda ocupando la compu');
  const enLinux = { de: 'C:\\Temp\\x', a: '/home/ana/Varemo (respaldos)/c/a' };
  const suya = paraWindows(enLinux, ruta => `\\\\wsl$\\Varemo${ruta.replaceAll('/', '\\')}`);
  assert.deepEqual(suya, {
    de: 'C:\\Temp\\x',
    a: '\\\\wsl$\\Varemo\\home\\ana\\Varemo (respaldos)\\c\\a',
  });
});
