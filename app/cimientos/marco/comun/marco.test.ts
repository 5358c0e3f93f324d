import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  colorDeArriba,
  esOscuro,
  type Fase,
  faseDeLaHora,
  fondoDelCielo,
  fondoDeTexto,
} from './cielo.ts';
import { alAtajo, deAtajo, normalizar, normalizarTexto, teclasDeLetra } from './letra.ts';
import { estrellas, gotas, nubes, sol } from './piezas_cielo.ts';

test('el cielo cambia a las 5 y a las 19, y con él la paleta y el fondo de la ventana', () => {
  const casos: [number, Fase, string][] = [
    [4, 'noche', '#050B1E'],
    [5, 'dia', '#6FAAEB'],
    [18, 'dia', '#6FAAEB'],
    [19, 'noche', '#050B1E'],
  ];
  for (const [hora, fase, fondo] of casos)
    assert.deepEqual([faseDeLaHora(hora), fondoDelCielo(hora)], [fase, fondo], `a las ${hora}`);
  assert.equal(esOscuro('dia', 'nublado'), false);
  assert.equal(esOscuro('dia', 'lluvia'), true);
  assert.equal(esOscuro('amanecer', 'despejado'), true);
});

test('cada cielo tiene siempre las mismas piezas', () => {
  const piezas = (...cielo: Parameters<typeof nubes>) => [
    nubes(...cielo).length,
    estrellas(...cielo).length,
    gotas(cielo[1]).length,
    sol(...cielo) !== null,
  ];
  assert.deepEqual(piezas('dia', 'despejado'), [4, 0, 0, true]);
  assert.deepEqual(piezas('noche', 'despejado'), [2, 60, 0, false]);
  assert.deepEqual(piezas('noche', 'nublado'), [5, 20, 0, false]);
  assert.deepEqual(piezas('noche', 'lluvia'), [6, 0, 56, false]);
  assert.deepEqual(piezas('atardecer', 'lluvia'), [9, 0, 56, false]);
});

test('detrás de un texto el cielo se aclara o se ahonda según su letra', () => {
  assert.equal(colorDeArriba('dia', 'despejado'), 'rgb(75, 162, 255)');
  assert.equal(fondoDeTexto('dia', 'despejado'), null);
  assert.equal(fondoDeTexto('amanecer', 'despejado')?.letra, 'oscura');
  assert.equal(fondoDeTexto('atardecer', 'despejado')?.letra, 'blanca');
});

test('los atajos del tamaño piden lo suyo en cada sistema y con cada teclado', () => {
  const tecla = (key: string, con = '') => ({
    key,
    ctrl: con.includes('c'),
    meta: con.includes('m'),
    alt: con.includes('a'),
    shift: con.includes('s'),
  });
  const casos: [string, string, boolean, ReturnType<typeof deAtajo>][] = [
    ['+', 'm', true, 'mas'],
    ['=', 'm', true, 'mas'],
    ['+', 'cs', false, 'mas'],
    ['_', 'ms', true, 'menos'],
    ['-', 'c', false, 'menos'],
    ['0', 'm', true, 'cero'],
    ['0', 'ms', true, null],
    ['=', 'c', true, null],
    ['=', 'm', false, null],
    ['=', 'ma', true, null],
    ['a', 'm', true, null],
  ];
  for (const [key, con, mac, pide] of casos)
    assert.equal(deAtajo(tecla(key, con), mac), pide, `${key} con ${con}`);
  // Lo que la ventana toma es justo lo que aquí pide algo.
  assert.equal(teclasDeLetra(true).length, 9);
  assert.ok(teclasDeLetra(false).every(t => deAtajo(t, false)));
});

test('el tamaño se queda en su orilla, y el de siempre es el grande', () => {
  assert.deepEqual(
    [
      alAtajo('mas', 'mas'),
      alAtajo('mas', 'menos'),
      alAtajo('normal', 'menos'),
      alAtajo('normal', 'cero'),
    ],
    ['mas', 'grande', 'normal', 'grande'],
  );
  for (const raro of [undefined, null, 'toString', 7, 'enorme'])
    assert.deepEqual([normalizar(raro), normalizarTexto(raro)], ['grande', 'normal']);
});
