import assert from 'node:assert/strict';
import { test } from 'node:test';
import { cuandoTermina, cuantos, losQueCaben, unasHoras } from './palabras.ts';
import type { CapacityAnswer, GrupoDePapeles } from './registros.ts';
import { textoGrupo } from './visitas.ts';
import { avisoDe, type CapacityView, resumenBoton, textoOpcion, vistaCapacidad } from './vista.ts';

test('de lejos se dicen semanas; de cerca, sólo cuál', () => {
  // El 5 de octubre de 2026 es lunes.
  const casos: [hoy: string, termina: string, dice: string][] = [
    ['2026-10-05', '2026-10-14', 'en unas 2 semanas'],
    ['2026-10-05', '2026-11-05', 'en unas 4 semanas'],
    ['2026-10-05', '2026-11-06', 'hacia el 6 de noviembre'],
    ['2026-10-10', '2026-10-13', 'en los próximos días'],
    ['2026-10-07', '2026-10-12', 'la próxima semana'],
    ['2026-10-07', '2026-10-09', 'esta semana'],
    ['2026-10-07', '2026-10-01', 'esta semana'],
  ];
  for (const [hoy, termina, dice] of casos) assert.equal(cuandoTermina(termina, hoy), dice);
  assert.deepEqual([0, -1, 0.5, 1.7, 7.9, 10, 83, 99.9, 100, 1234, 4999].map(cuantos), [
    '0',
    '0',
    'menos de 1',
    'uno',
    'unos 7',
    'unos 10',
    'unos 80',
    'unos 95',
    'unos 100',
    'unos 1,230',
    'unos 4,990',
  ]);
  assert.deepEqual([0.5, 1, 2].map(losQueCaben), [
    'Cabe menos de un papel a la semana',
    'Cabe un papel a la semana',
    'Caben unos 2 papeles a la semana',
  ]);
  assert.deepEqual([20, 60, 150].map(unasHoras), ['Una hora', 'Una hora', 'Unas 3 horas']);
});

const final: GrupoDePapeles = {
  visita: 'final',
  corridas: 31,
  hasta: '2027-04-20',
  hasta_que: 'informe',
  alcanza: false,
  falta_papeles: 9,
  espera: 2,
};
const una = (grupos: GrupoDePapeles[], mas = {}) => ({
  empresa: 'Añil',
  ejercicio: 2026,
  mia: true,
  trabajo: '/a',
  grupos,
  ...mas,
});
const falta = (mas = {}) => ({
  empresa: 'Añil',
  ejercicio: '2026',
  mia: true,
  visita: 'final',
  para: 'informe',
  fecha: '2027-04-20',
  falta_papeles: 9,
  opciones: [{ que: 'otra' }],
  ...mas,
});
const ver = (dicho: CapacityAnswer) =>
  vistaCapacidad({ hoy: '2026-10-05', ...dicho }) as CapacityView;

test('cada visita dice cuántos papeles le faltan, para cuándo y si alcanza', () => {
  const preliminar: GrupoDePapeles = {
    visita: 'preliminar',
    corridas: 18,
    hasta: '2027-01-12',
    hasta_que: 'visita_final',
    alcanza: true,
    termina: '2026-10-19',
  };
  const casos: [GrupoDePapeles, string][] = [
    [
      preliminar,
      'La preliminar: 18 papeles para la visita final (12 de enero de 2027). Alcanza: terminan en unas 2 semanas.',
    ],
    [
      final,
      'La final: 31 papeles para el informe (20 de abril de 2027). No alcanza: faltan unos 9 papeles. 2 esperan información.',
    ],
    [
      { corridas: 1, termina: '2026-10-07', por_instruir: 1 },
      'Lo que falta: 1 papel, sin fecha todavía. Terminaría esta semana. 1 necesita instructivo nuevo.',
    ],
    [
      {
        corridas: 4,
        desde: '2027-01-11',
        hasta: '2027-03-31',
        hasta_que: 'informe',
        alcanza: true,
      },
      'Lo que falta: 4 papeles para el informe (31 de marzo de 2027). Empieza el 11 de enero. Alcanza.',
    ],
    [
      { ...final, falta_papeles: 1, espera: 0 },
      'La final: 31 papeles para el informe (20 de abril de 2027). No alcanza: falta un papel.',
    ],
  ];
  for (const [grupo, dice] of casos) assert.equal(textoGrupo(grupo, '2026-10-05'), dice);
});

test('el resumen cuenta auditorías, no fechas; el aviso es sólo de la que está abierta aquí', () => {
  const sinFecha = una([{ corridas: 3 }]);
  assert.equal(ver({ auditorias: [] }).resumen, 'Tus auditorías no tienen papeles por hacer.');
  assert.equal(
    ver({ auditorias: [sinFecha] }).resumen,
    'Alcanza: tu auditoría termina a tiempo con lo que hay; 1 todavía no tiene fecha.',
  );
  const dicho = {
    auditorias: [una([final]), sinFecha],
    faltas: [falta(), falta({ visita: null })],
  };
  const vista = ver(dicho);
  assert.match(
    vista.resumen,
    /^No alcanza para una de tus 2 auditorías\. Lo primero: Añil, para el/,
  );
  assert.deepEqual([vista.faltas[0]!.opciones, vista.filas[0]!.chip.texto], [[], 'No alcanza']);
  assert.equal(resumenBoton(dicho), 'No alcanza para una auditoría');
  const avisa = (trabajo: string, ejercicio: string | null, faltas = dicho.faltas) =>
    avisoDe(
      { auditorias: [una([], { ejercicio: '2025' }), ...dicho.auditorias], faltas },
      { trabajo, ejercicio },
    )?.texto;
  assert.match(avisa('/a', '2026')!, /faltan unos 9 papeles de la final\. Qué hacer, en/);
  assert.deepEqual(
    [avisa('/a', '2025'), avisa('/b', '2026'), avisa('/a', '2026', [falta({ mia: false })])],
    [undefined, undefined, undefined],
  );
  assert.deepEqual(vistaCapacidad({ error: 'No hay plan.' }), { error: 'No hay plan.' });

  const sinPlan = ver({
    auditorias: [una([{ corridas: 3, hasta: '2027-04-20', hasta_que: 'informe' }])],
    sin_elegir: true,
  });
  assert.deepEqual([sinPlan.alcanza, sinPlan.caben], [null, null]);
  assert.match(sinPlan.resumen, /elige tu plan/);
  assert.equal(sinPlan.filas[0]!.chip.texto, 'Falta tu plan');

  const horas = una([final], { revisiones: { papeles: 3, minutos: 10, medido: true } });
  assert.equal(
    ver({ auditorias: [horas] }).filas[0]!.renglones[1],
    'Para revisar después: 3 revisiones, una hora de tu equipo (medido).',
  );
  const deApi = ver({ auditorias: [], sin_limite: true, papeles_por_semana: 9, personas: [{}] });
  assert.deepEqual(
    [deApi.caben, deApi.quienes.slice(0, 44)],
    [null, 'Una compu entra con una clave de API: no tie'],
  );
  assert.equal(
    textoOpcion({ que: 'subir_plan', yo: true, de: 'Pro', a: 'Ultra', papeles_por_semana: 40 }),
    'Que subas de Pro a Ultra: unos 40 papeles más a la semana.',
  );
});
