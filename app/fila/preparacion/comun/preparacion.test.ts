import assert from 'node:assert/strict';
import { test } from 'node:test';
import { prepLleva } from './lleva.ts';
import {
  type EnQueVa,
  enEstePlan,
  formaDe,
  mediana,
  medir,
  type Preparaciones,
} from './medidas.ts';

const T = Date.UTC(2026, 9, 9, 18);
const texto = (minutos: number) => new Date(T + minutos * 60_000).toISOString();
const semana = (pct: number, hasta = T) => ({ pct, hasta });

test('una preparación se mide de cuando se vio empezar a cuando se vio lista', () => {
  const como = { veces: 5, conOtra: false };
  const paso = (antes: Preparaciones, prep: EnQueVa, minutos: number, suya = semana(40)) =>
    medir(antes, '/a', prep, { ...como, ahora: T + minutos * 60_000, semana: suya });
  const empezo = (inicio: number) =>
    paso(formaDe(null), { estado: 'en_curso', inicio: texto(inicio) }, 0);
  const acabo = (antes: Preparaciones, suya = semana(55.26, T + 60_000)) =>
    paso(antes, { estado: 'lista', tardo_min: 420 }, 420, suya);

  const enCurso = empezo(-1);
  assert.equal(paso(enCurso, { estado: 'en_curso' }, 5, semana(50)), enCurso, 'ya se medía');
  const otra = paso(enCurso, { estado: 'en_curso', inicio: texto(300) }, 301, semana(50));
  assert.equal(acabo(otra).medidas[0]!.pct, 5.3, 'la del año siguiente se mide desde que empezó');
  const { abiertas, medidas } = acabo(enCurso);
  assert.deepEqual(abiertas, {});
  const medida = { fecha: texto(420), pct: 15.3, veces: 5, tardo_min: 420, parcial: false };
  assert.deepEqual(medidas, [medida]);
  assert.equal(acabo(empezo(-25)).medidas[0]!.parcial, true, 'se vio ya empezada');
  const juntas = { ...como, conOtra: true, ahora: T, semana: semana(45) };
  const conOtra = acabo(medir(enCurso, '/a', { estado: 'en_curso' }, juntas));
  assert.equal(conOtra.medidas[0]!.parcial, true, 'lo que subió es de dos');
  const enOtraCompu = paso(enCurso, { estado: 'lista' }, 5, semana(41));
  assert.equal(enOtraCompu.medidas[0]!.parcial, true, 'la acabó otra compu');
  assert.deepEqual(acabo(enCurso, semana(60, T + 3_600_000)).medidas, [], 'se renovó a la mitad');
});

test('se cuenta la de en medio, en el plan de ahora', () => {
  const medidas = [12, 15, 9.5, 20].map(pct => ({ pct, veces: 5 }));
  const suyas = formaDe({ medidas: [...medidas, { pct: 90, veces: 5, parcial: true }] });
  const laDeEnMedio = mediana(suyas)!;
  assert.deepEqual([laDeEnMedio.pct, laDeEnMedio.corridas], [15, 4]);
  assert.deepEqual(
    [1, 10, null].map(veces => enEstePlan(laDeEnMedio, veces)!.pct),
    [75, 7.5, 15],
  );
  assert.equal(mediana(formaDe({ medidas: [{ pct: 8, veces: 20 }] }))!.veces, 10);
  // Si nadie había dicho su plan, lo medido es de él y no del más chico de su familia.
  const sinDecirlo = mediana(formaDe({ medidas: [{ pct: 30, veces: null }] }));
  assert.equal(enEstePlan(sinDecirlo, 6.25)!.pct, 30);
  assert.equal(enEstePlan(mediana(formaDe('x')), 1), null);
});

test('antes de preparar se dice cuánto se lleva y cuánto puede usar Varemo', () => {
  const queda = (puntos: number) => ({
    semana: puntos,
    cinco: null,
    renuevaSemana: null,
    renuevaCinco: null,
  });
  const medida = { pct: 15, corridas: 1 };
  const casos: [Parameters<typeof prepLleva>, string][] = [
    [
      [medida, queda(59)],
      'Preparar se lleva unos 15 % de tu semana (lo medido en esta compu); Varemo puede usar 59 % más (el último 10 % es para ti).',
    ],
    [
      [medida, queda(12.4)],
      'Preparar se lleva unos 15 % de tu semana (lo medido en esta compu); Varemo puede usar 12 % más (el último 10 % es para ti): no cabe entero; se pausa sola antes de llegar a ese 10 % y sigue al renovarse.',
    ],
    [
      [null, queda(0)],
      'Todavía no se mide cuánto gasta prepararla. Varemo puede usar 0 % más de tu semana (el último 10 % es para ti).',
    ],
    [[null, null], 'Todavía no se mide cuánto gasta prepararla.'],
  ];
  for (const [datos, dice] of casos) assert.equal(prepLleva(...datos), dice);
});
