import assert from 'node:assert/strict';
import { test } from 'node:test';
import { elegir, partes, porQueNo, TOPE } from './voces.ts';

test('lee la voz de la compu que más se parece a como se habla aquí; una de internet, nunca', () => {
  type Corta = [name: string, lang: string, propia?: boolean, suya?: boolean];
  const escogida = (...voces: Corta[]) =>
    elegir(
      voces.map(([name, lang, localService = true, suya = false]) => ({
        name,
        lang,
        localService,
        default: suya,
      })),
    )?.name ?? null;
  const casos: [string | null, ...Corta[]][] = [
    ['Paulina', ['Red', 'es-MX', false], ['Mónica', 'es-ES'], ['Paulina', 'es-MX']],
    [null, ['Red', 'es-MX', false], ['Samantha', 'en-US'], ['Eesti', 'est']],
    ['Juan', ['Grandpa (español)', 'es-MX', true, true], ['Juan', 'es_MX']],
    ['Juan (mejorada)', ['Juan', 'es-MX'], ['Juan (mejorada)', 'es-MX']],
    ['Mónica', ['Diego', 'es-AR'], ['Mónica', 'es-ES']],
    ['Diego', ['Diego', 'es-AR'], ['Sabina', 'es-CO']],
  ];
  for (const [quien, ...voces] of casos) assert.equal(escogida(...voces), quien);
});

test('el texto se parte entre frases, sin cortar cifras ni horas', () => {
  const dos = 'Suben 107.7 por ciento a las 10:30. ¿Y después? Nada.';
  assert.deepEqual(partes(`${dos}\r\n\n  \n... \nOtra`), [dos, 'Otra']);
  assert.deepEqual(partes(' \n\n'), []);

  const larga = `${Array.from({ length: 30 }, (_, n) => `el papel ${n}`).join(', ')}.`;
  const suyas = partes(`Faltan. ${larga} Eso es todo.`);
  assert.ok(suyas.length > 1 && suyas.every(una => una.length <= TOPE));
  assert.equal(suyas.join(' '), `Faltan. ${larga} Eso es todo.`);
  assert.deepEqual(partes('a'.repeat(300)), ['a'.repeat(300)]);
});

test('dice dónde se agrega una voz en cada aparato', () => {
  assert.match(porQueNo('sin_voz', 'windows'), /Hora e idioma/);
  assert.match(porQueNo('sin_voz', 'mac'), /Contenido hablado/);
  assert.match(porQueNo('sin_voz', 'celular'), /Este celular/);
});
