import assert from 'node:assert/strict';
import { test } from 'node:test';
import { decidirEnergia, type MomentoDeEnergia, preguntaEnergia, razonEnergia } from './energia.ts';

const EN_CASA: MomentoDeEnergia = {
  enPila: false,
  nivel: null,
  caro: false,
  desconocida: false,
  respuestas: {},
  sinPapeles: false,
};

test('sin respuesta se sigue con lo seguro; con ella, como se pidió', () => {
  const pila = (nivel: number | null, suya?: 'seguir' | 'pausar') => ({
    enPila: true,
    nivel,
    respuestas: { pila: suya },
  });
  const celular = (suya?: 'seguir' | 'esperar') => ({ caro: true, respuestas: { datos: suya } });
  const casos: [Partial<MomentoDeEnergia>, number | null, RegExp, string | null][] = [
    [{}, null, /./, null],
    [{ desconocida: true }, null, /./, 'red'],
    [pila(62), 1, /^con pila: un papel a la vez$/, 'pila'],
    [pila(null), 1, /^con pila/, 'pila'],
    [pila(39), 0, /^la pila va en 39 %/, 'pila'],
    [pila(10, 'seguir'), null, /./, null],
    [pila(90, 'pausar'), 0, /^espera la luz/, null],
    [{ ...pila(62), desconocida: true }, 1, /^con pila/, 'pila'],
    [celular(), 0, /^espera tu sí/, 'datos'],
    [celular('esperar'), 0, /^espera el internet/, null],
    [{ ...celular('seguir'), enPila: true, nivel: 80 }, 1, /celular/, 'pila'],
    [{ ...celular('seguir'), enPila: true, nivel: 20 }, 0, /^la pila/, 'pila'],
    [{ ...celular(), enPila: true, nivel: 20 }, 0, /celular/, 'datos'],
    [{ ...celular(), ...pila(5), sinPapeles: true }, null, /./, null],
  ];
  for (const [momento, tope, razon, pregunta] of casos) {
    const que = JSON.stringify(momento);
    const decidido = decidirEnergia({ ...EN_CASA, ...momento });
    assert.deepEqual([decidido.freno?.tope ?? null, decidido.pregunta], [tope, pregunta], que);
    if (decidido.freno) assert.match(decidido.freno.razon, razon, que);
  }
});

test('la pregunta dice cuánta pila queda sólo si se sabe; la razón se dice corta', () => {
  assert.match(preguntaEnergia('pila', 61.6).texto, /^Tu compu está con pila \(va en 62 %\)\. /);
  assert.match(preguntaEnergia('pila', null).texto, /^Tu compu está con pila\. /);
  assert.equal(razonEnergia('La pila va en 12 %'), 'espera la luz');
  assert.equal(razonEnergia('con el internet del celular'), 'espera el internet de la casa');
});
