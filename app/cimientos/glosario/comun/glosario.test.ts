import assert from 'node:assert/strict';
import { test } from 'node:test';
import { encontrar, ordenados, preparar } from './glosario.ts';

const ENTRADAS = [
  { termino: 'Prueba desde cero', que_es: 'La primera.', formas: ['prueba desde cero'] },
  { termino: 'Prueba', que_es: 'Otra.', formas: ['prueba', 'pruebas'] },
  { termino: 'Ficha', que_es: 'De la empresa.', formas: ['ficha'], excepto: ['ficha de depósito'] },
  { termino: 'Guía de fuentes', que_es: 'De dónde sale.', formas: ['guía de fuentes'] },
  { termino: 'Sin explicación', formas: ['papel'] },
  { termino: 'Ánimo', que_es: 'No se subraya: no tiene formas.' },
  null,
];
const glosario = preparar(ENTRADAS);
const dichas = (texto: string, vistos?: Set<number>) =>
  encontrar(texto, glosario, vistos).map(({ desde, hasta }) => texto.slice(desde, hasta));

test('cada palabra se encuentra una vez, completa, con o sin acentos y donde quiere decir eso', () => {
  const casos: [texto: string, palabras: string[]][] = [
    ['La prueba desde  cero pasó; otra prueba y otra prueba.', ['prueba desde  cero', 'prueba']],
    ['GUIA DE FUENTES y la guía de fuentes', ['GUIA DE FUENTES']],
    ['La ficha de depósito va en la ficha.', ['ficha']],
    ['La ficha de deposito', []],
    ['fichas, comprueba, prueba2, _prueba, áprueba', []],
    ['Un papel sin explicación', []],
    ['', []],
  ];
  for (const [texto, palabras] of casos) assert.deepEqual(dichas(texto), palabras, texto);
  const vistos = new Set<number>();
  assert.deepEqual(dichas('Una ficha', vistos), ['ficha']);
  assert.deepEqual(dichas('La misma ficha', vistos), []);
});

test('un glosario que no se pudo leer no encuentra nada', () => {
  for (const entradas of [undefined, null, {}, []])
    assert.deepEqual(encontrar('La ficha', preparar(entradas)), []);
});

test('se leen en orden alfabético, sin los que no dicen qué son', () => {
  assert.deepEqual(
    ordenados(ENTRADAS).map(t => t.termino),
    ['Ánimo', 'Ficha', 'Guía de fuentes', 'Prueba', 'Prueba desde cero'],
  );
});
