/*
 * Checks what is told about an absence and how the week's spending is worded. Small builders make
 * runs and papers around a fixed start, and contar passes them through mientrasNoEstabas with a
 * nine-hour absence, so no result depends on the current time. The spending cases call
 * gastoDeLaSemana directly.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Corrida, Papel } from '../../../cimientos/panel/comun/avance.ts';
import { gastoDeLaSemana, mientrasNoEstabas } from './partes.ts';

const DESDE = Date.UTC(2026, 0, 5);
/**
 * The id matches the corrida that papel() sets by default, so a finished run counts as its paper's
 * latest unless a test overrides one of them.
 */
const corrida = (papel: string, estado: string, mas: Partial<Corrida> = {}): Corrida => ({
  id: `c-${papel}`,
  rubro: '500',
  papel,
  estado,
  fin: new Date(DESDE + 3_600_000).toISOString(),
  ...mas,
});
const papel = (nombre: string, estado: string, mas: Partial<Papel> = {}) =>
  ({ rubro: '500', nombre, estado, corrida: `c-${nombre}`, ...mas }) as Papel;

/**
 * mas is spread first, so it can add preguntas or cerrada but cannot replace the fixed absence.
 */
const contar = (corridas: Corrida[], papeles: Papel[], mas = {}) =>
  mientrasNoEstabas({
    ...mas,
    ausencia: { desde: DESDE, hasta: DESDE + 9 * 3_600_000, semana: null },
    horas: 9,
    corridas,
    papeles,
    semana: null,
  });

test('cada papel se cuenta una vez, como quedó', () => {
  const noche = Array.from({ length: 20 }, (_, i) => `Papel ${i}`);
  // Two failures count: Bancos has no paper, and the id of Nómina sorts after its paper's run. The
  // failed Caja run has an id that sorts before, so it is dropped. IVA was cut twice but is one
  // paper, hence 2 in the text and 1 in the list. The last four runs fall outside the window, are
  // marked regresion or were stopped on request.
  const dicho = contar(
    [
      ...noche.map(nombre => corrida(nombre, 'terminada')),
      corrida('Caja', 'terminada'),
      corrida('Bancos', 'error'),
      corrida('Caja', 'error', { id: 'antes' }),
      corrida('Nómina', 'error', { id: 'd-corrección' }),
      corrida('IVA', 'detenida', { id: '1', siguio_en: '2', corte: true }),
      corrida('IVA', 'detenida', { id: '2', siguio_en: '3', corte: true }),
      corrida('ISR', 'detenida', { vigilante: { paro: true } }),
      corrida('Otra vez', 'terminada', { id: 'vieja' }),
      corrida('De antes', 'error', { fin: new Date(DESDE - 1).toISOString() }),
      corrida('Ya de vuelta', 'error', { fin: new Date(DESDE + 10 * 3_600_000).toISOString() }),
      corrida('Prueba', 'error', { regresion: true }),
      corrida('Quitado', 'detenida', { a_peticion: true }),
    ],
    [
      ...noche.map(nombre => papel(nombre, 'listo')),
      papel('Caja', 'por_calificar'),
      papel('Otra vez', 'elaborando'),
      papel('Nómina', 'listo'),
    ],
  )!;
  assert.deepEqual(
    dicho.partes.map(({ texto, papeles }) => [texto, papeles.length]),
    [
      ['20 terminaron y pasaron su revisión', 20],
      ['1 terminó y espera su revisión', 1],
      ['2 se cortaron de golpe y volvieron solos a la fila', 1],
      ['1 se pausó porque gastaba más del doble de lo que suele', 1],
      ['2 no terminaron', 2],
    ],
  );
  assert.equal(contar([], []), null);
  // Sin nada que contar, sale por lo que espera; en un año cerrado ya no espera nada.
  assert.deepEqual(contar([], [papel('Caja', 'listo')])?.partes, []);
  // Closing empties the list of waiting papers, and with no runs either the result is null.
  assert.equal(contar([], [papel('Caja', 'listo')], { cerrada: true }), null);
});

/**
 * Minutes are counted from the return, so negative ones fall within the absence.
 */
const deVuelta = (minutos: number) =>
  new Date(DESDE + 9 * 3_600_000 + minutos * 60_000).toISOString();

test('lo que pasa con la persona ya de vuelta no saca la sección', () => {
  const caja = (minutos: number) => [papel('Caja', 'listo', { desde: deVuelta(minutos) })];
  const pregunta = (minutos: number) => ({
    preguntas: [{ estado: 'abierta', t: deVuelta(minutos) }],
  });
  assert.equal(contar([corrida('Caja', 'terminada', { fin: deVuelta(40) })], caja(45)), null);
  assert.equal(contar([], [], pregunta(45)), null);
  assert.ok(contar([], caja(-45)) && contar([], [], pregunta(-45)));
});

test('el corte de la noche se cuenta aunque la fila lo halle al abrir la aplicación', () => {
  const cortada = (minutos: number) =>
    corrida('IVA', 'detenida', { siguio_en: '2', corte: true, fin: deVuelta(minutos) });
  // 0.2 minutes is 12 seconds, inside the five-minute allowance for cuts; 60 minutes is not.
  assert.match(contar([cortada(0.2)], [])?.partes[0]?.texto ?? '', /^1 se cortó de golpe/);
  assert.equal(contar([cortada(60)], []), null);
});

// Percentages are rounded before subtracting: 34.4 and 35.6 read as 34 and 36, so 2 points.
// Renewal times a minute apart are the same week, six days apart are not, and a falling figure
// gives null.
test('el gasto sólo se dice si se midió en la misma semana', () => {
  const casos: [antes: number, ahora: number, despues: number, dice: string | null][] = [
    [34, 46, 0, '12 puntos de tu semana de Claude (de 34 % a 46 %)'],
    [34, 35.2, 60_000, '1 punto de tu semana de Claude (de 34 % a 35 %)'],
    [34.4, 35.6, 0, '2 puntos de tu semana de Claude (de 34 % a 36 %)'],
    [34, 34.2, 0, 'Casi nada de tu semana de Claude (va en 34 %)'],
    [34, 46, 6 * 86_400_000, null],
    [34, 12, 0, null],
  ];
  for (const [antes, ahora, despues, dice] of casos)
    assert.equal(
      gastoDeLaSemana({ pct: antes, hasta: DESDE }, { pct: ahora, hasta: DESDE + despues }),
      dice,
    );
});
