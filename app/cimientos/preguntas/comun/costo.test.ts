import assert from 'node:assert/strict';
import { test } from 'node:test';
import { cuantoLleva, llevaDeRevisar, porcentaje } from './costo.ts';
import { cabe, gastaDe, quedaDe } from './limite.ts';
import type { LimitLeft } from './registros.ts';
import { tanda } from './tanda.ts';

const gasto = (semana: number, cinco?: number) => ({
  semanal: { pct: semana },
  ...(cinco === undefined ? {} : { cinco: { pct: cinco } }),
});
const queda = (semana: number | null, cinco: number | null = null): LimitLeft => ({
  semana,
  cinco,
  renuevaSemana: 'se renueva el lunes',
  renuevaCinco: null,
});
const referencia = {
  minutos: { max: 25, medium: 8 },
  max: gasto(1, 3),
  medium: gasto(0.5, 2),
};

test('una parte del límite se redondea según su tamaño', () => {
  const casos: [unknown, string][] = [
    [0, 'menos de 0.25 %'],
    [0.125, 'unos 0.25 %'],
    [1.875, 'unos 2 %'],
    [2.3, 'unos 2.5 %'],
    [9.75, 'unos 10 %'],
    [14.5, 'unos 15 %'],
    [1250, 'unos 1,250 %'],
    [-1, ''],
    [undefined, ''],
  ];
  for (const [pct, texto] of casos) assert.equal(porcentaje(pct), texto);
});

test('un papel dice lo medido, y sólo con fuentes lo aproxima', () => {
  const papel = { esfuerzo: 'max', minutos: { max: 25 }, gasto: { max: gasto(1) } };
  const casos: [Parameters<typeof cuantoLleva>, string][] = [
    [[papel, { max: gasto(7) }], 'Unos 25 min · unos 1 % de tu semana'],
    [[{ ...papel, gasto: {} }, { max: gasto(7) }], 'Unos 25 min · unos 7 % de tu semana'],
    [[{ esfuerzo: 'max', minutos: { max: 0.4 } }], 'Menos de un minuto · lo que gasta, sin medir'],
    [[null], 'Sin medir'],
    [[null, {}, { referencia }], 'Aprox. 25 min · 1 % de tu semana'],
    [[null, {}, {}], 'Sin medir'],
    [
      [{ esfuerzo: 'medium', minutos: { medium: 8 } }, {}, { referencia }],
      'Unos 8 min · aprox. 0.5 % de tu semana',
    ],
    [
      [{ esfuerzo: 'max', gasto: { max: gasto(2) } }, {}, { despacho: { minutos: { max: 0.5 } } }],
      'Menos de un minuto (aprox.) · unos 2 % de tu semana',
    ],
  ];
  for (const [datos, texto] of casos) assert.equal(cuantoLleva(...datos).texto, texto);

  // Sin las cifras de las 5 horas del despacho no se toman las de otra fuente.
  const despacho = { gasto: { max: gasto(4) } };
  const { medido, aprox, pct, cinco } = cuantoLleva(null, {}, { despacho, referencia });
  assert.deepEqual(
    { medido, aprox, pct, cinco },
    { medido: false, aprox: true, pct: 4, cinco: null },
  );
  // Y lo que sí se midió aquí no se cambia por una cifra aproximada.
  const soloCinco = { esfuerzo: 'max', gasto: { max: { cinco: { pct: 6 } } } };
  assert.equal(cuantoLleva(soloCinco, {}, { referencia }).cinco, 6);
});

test('«Revisar lo nuevo» no presume más exactitud que la del medidor', () => {
  const empieza = (pct: number) => llevaDeRevisar({ pct })?.texto.split(' de tu semana')[0];
  assert.deepEqual([0, 1, 2].map(empieza), ['Menos de 1 %', 'Cerca de 1 %', 'Unos 2 %']);
  assert.equal(llevaDeRevisar(null), null);
});

test('dice cuánto queda y si el gasto cabe', () => {
  assert.equal(
    quedaDe(queda(40, 12)),
    'Varemo puede usar 40 % más de tu semana y 12 % más de tus 5 horas (el último 10 % de cada uno es para ti)',
  );
  const casos: [Parameters<typeof cabe>, boolean | null | undefined][] = [
    [[40, null, queda(40)], true],
    [[41, null, queda(40)], false],
    [[6, 13, queda(40, 12)], false],
    [[6, null, queda(40, 12)], null],
    [[null, null, queda(40)], null],
    [[6, null, null], undefined],
  ];
  for (const [datos, si] of casos) assert.equal(cabe(...datos)?.cabe, si, JSON.stringify(datos));
  assert.match(cabe(41, null, queda(40))!.texto, /a que se renueve \(se renueva el lunes\)\.$/);
  // La semana sí se midió: no se dice que no.
  assert.match(cabe(6, null, queda(40, 12))!.texto, /; lo que gasta de tus 5 horas no está/);
});

test('el renglón «Gasta» siempre dice algo', () => {
  const lleva = cuantoLleva({ esfuerzo: 'max', minutos: { max: 25 }, gasto: { max: gasto(1) } });
  const base = 'Varemo puede usar 40 % más de tu semana (el último 10 % es para ti)';
  const casos: [Parameters<typeof gastaDe>, string][] = [
    [['Lo de siempre.'], 'Lo de siempre.'],
    [[null], 'De tu límite de Claude; todavía sin medir.'],
    [[cuantoLleva(), queda(40)], `De tu límite de Claude; todavía sin medir. ${base}.`],
    [[lleva], 'Unos 25 min · unos 1 % de tu semana.'],
    [[lleva, queda(40)], `Unos 25 min · unos 1 % de tu semana. ${base}: cabe.`],
    [[{ ...lleva, pct: null }, queda(40)], `Unos 25 min · unos 1 % de tu semana. ${base}.`],
  ];
  for (const [datos, texto] of casos) assert.equal(gastaDe(...datos), texto);
});

test('desde tres papeles se pregunta con el gasto de todos', () => {
  assert.equal(tanda({ n: 2, porPapel: 2 }), null);
  assert.match(
    tanda({ n: 3, porUso: true })!.texto,
    /^Son 3 papeles\. Se paga por lo que se usa\. /,
  );
  assert.deepEqual(tanda({ n: 3, porPapel: 2, queda: queda(30) }), {
    pregunta: '¿Hacer los 3?',
    son: 'Son 3 papeles.',
    texto:
      'Son 3 papeles. Gasta unos 6 % de tu semana de Claude, de lo medido en esta auditoría. Varemo puede usar 30 % más de tu semana (el último 10 % es para ti): cabe. Corren de a poco, sin trabar la compu, y los puedes quitar de la fila.',
    costo: 'Gasta unos 6 % de tu semana de Claude, de lo medido en esta auditoría',
  });
  const instruir = tanda({ n: 9, verbo: 'Instruir', agentes: 3 });
  assert.match(
    instruir!.texto,
    /^Son 9 papeles \(27 asistentes: 3 por cada uno\)\. Lo que gasta, sin/,
  );
  const uno = { n: 1, verbo: 'Instruir', siempre: true };
  assert.equal(tanda(uno)?.pregunta, '¿Instruirlo?');
  assert.match(tanda(uno)!.texto, /^Es un papel\. /);
  assert.match(
    tanda({ ...uno, que: 'papeles que te tocan' })!.texto,
    /^Es uno de los papeles que te/,
  );
  assert.match(
    tanda({ n: 3, porPapel: 0, aprox: true })!.costo,
    /^Gasta aprox\. menos de 0\.25 % de/,
  );
});
