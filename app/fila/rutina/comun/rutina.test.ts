import assert from 'node:assert/strict';
import { test } from 'node:test';
import { enFrase, moverHora } from './escoger.ts';
import { normalizar, paraPantalla, quienConfirma, type Rutina, resumen, toca } from './horario.ts';
import { decidirUso, gastoDeRenglones } from './uso.ts';

/** Octubre de 2026: el lunes es 5. */
const el = (dia: number, hora = 0, minutos = 0) => new Date(2026, 9, dia, hora, minutos).getTime();
const texto = (momento: number) => new Date(momento).toISOString();
const sola = (mas: Partial<Rutina> = {}) => normalizar({ modo: 'sola', ...mas });

test('la vuelta que se perdió se hace al abrir, salvo que la de hoy ya casi sea', () => {
  const viernes = texto(el(2, 8, 5));
  const casos: [string, ahora: number, Partial<Rutina>, [number, boolean] | null][] = [
    ['martes tarde: sólo la de hoy', el(6, 9, 30), {}, [el(6, 8), true]],
    ['martes a las 7: la de hoy ya viene', el(6, 7), {}, null],
    ['martes a las 5:30: la del lunes', el(6, 5, 30), {}, [el(5, 8), true]],
    ['a su hora', el(5, 8, 9), {}, [el(5, 8), false]],
    ['domingo: la del viernes ya corrió', el(4, 12), {}, null],
    ['a mano', el(6, 9), { modo: 'mano' }, null],
    ['sin días', el(6, 9), { dias: [] }, null],
    ['esa hora todavía no existía', el(7, 11), { hora: '09:00', desde: texto(el(7, 10)) }, null],
    ['la siguiente sí', el(8, 9), { hora: '09:00', desde: texto(el(7, 10)) }, [el(8, 9), false]],
  ];
  for (const [que, ahora, mas, esperada] of casos) {
    const vuelta = toca(sola(mas), ahora, viernes);
    assert.deepEqual(vuelta && [vuelta.programada, vuelta.atrasada], esperada, que);
  }
  // Con el reloj ya corregido no se queda sin correr hasta esa fecha.
  const adelantado = '2031-01-02T15:00:00.000Z';
  assert.ok(toca(sola({ desde: adelantado }), el(9, 9), adelantado));
  const hecha = texto(el(9, 8, 1));
  const confirma = (mas: Partial<Rutina>, ahora = el(9, 12)) =>
    quienConfirma(sola(mas), ahora, hecha);
  assert.equal(confirma({}), 'Lo confirma la rutina del lunes.');
  assert.equal(confirma({ dias: [6] }), 'Lo confirma la rutina de mañana.');
  assert.equal(confirma({}, el(12, 6)), 'Lo confirma la rutina de hoy.');
  assert.equal(confirma({ dias: [] }), null);
  // En pausa sólo hasta que se renueva el límite.
  for (const [renueva, pausada] of [
    ['x', true],
    ['Oct 10 at 6pm', true],
    ['Oct 9 at 6am', false],
  ] as const) {
    const respuesta = { renueva, decision: 'pausar' } as const;
    assert.equal(confirma({ respuesta }) === null, pausada);
    assert.equal(paraPantalla(sola({ respuesta }), el(9, 12)).pausada, pausada);
  }
});

test('un archivo ajeno o dañado no programa nada raro, y lo escogido se lee', () => {
  assert.deepEqual(normalizar('x'), {
    modo: 'mano',
    hora: '08:00',
    dias: [1, 2, 3, 4, 5],
    ultimas: {},
  });
  const { hora, dias, respuesta } = normalizar({
    hora: '25:00',
    dias: [6, 0, 6, 9, '1'],
    respuesta: {},
  });
  assert.deepEqual([hora, dias, respuesta], ['08:00', [0, 6], undefined]);
  const dice = (mas: Partial<Rutina>) => [resumen(sola(mas)), enFrase(sola(mas))];
  assert.deepEqual(dice({}), [
    'Lun a vie, 8:00 a. m.',
    'a las 8:00 a. m., los lunes, martes, miércoles, jueves y viernes',
  ]);
  assert.deepEqual(dice({ hora: '13:05', dias: [0, 6] }), [
    'Dom, sáb, 1:05 p. m.',
    'a la 1:05 p. m., los sábados y domingos',
  ]);
  assert.deepEqual(dice({ dias: [0, 1, 2, 3, 4, 5, 6] }), [
    'Diaria, 8:00 a. m.',
    'a las 8:00 a. m., todos los días',
  ]);
  assert.deepEqual([moverHora('00:15', -30), moverHora('23:30', 30)], ['23:45', '00:00']);
});

test('desde el 93 % pregunta una vez por cada semana de Claude', () => {
  const ahora = el(5, 8);
  const semana = (pct: number, renueva = 'Oct 7 at 6pm') => ({ pct, renueva });
  const dijo = (decision: 'seguir' | 'pausar', renueva = 'Oct 7 at 6:05pm') => ({
    respuesta: { renueva, decision },
  });
  const casos: [Parameters<typeof decidirUso>[0], object, ReturnType<typeof decidirUso>][] = [
    [semana(92.9), dijo('pausar'), { correr: true, renovado: true }],
    [semana(93), {}, { correr: false, aviso: 'pregunta' }],
    [semana(96), dijo('seguir'), { correr: true }],
    [semana(96), dijo('pausar'), { correr: false }],
    [semana(96), dijo('seguir', 'Sep 30 at 6pm'), { correr: false, aviso: 'pregunta' }],
    [semana(100), dijo('seguir'), { correr: false, aviso: 'agotado' }],
    [null, {}, { correr: true }],
    [null, dijo('pausar'), { correr: false }],
    [null, dijo('pausar', 'Oct 1 at 6pm'), { correr: true }],
    // Sin saber cuándo se renueva, sigue en pausa.
    [null, dijo('pausar', ''), { correr: false }],
  ];
  for (const [uso, rutina, que] of casos) assert.deepEqual(decidirUso(uso, rutina, ahora), que);
  const medidas = [0.4, 1.2, 0.8, 2].map(semana => JSON.stringify({ semana }));
  assert.deepEqual(gastoDeRenglones([...medidas, '{"sema', '{"semana":-1}'].join('\n')), {
    pct: 1.2,
    veces: 4,
  });
  assert.equal(gastoDeRenglones(''), null);
});
