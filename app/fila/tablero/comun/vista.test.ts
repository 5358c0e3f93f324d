import assert from 'node:assert/strict';
import { test } from 'node:test';
import { suele } from './corriendo.ts';
import type { PapelDelTablero, PaperBoard } from './registros.ts';
import { nombreDelModelo, vistaTablero } from './vista.ts';

const papel = (mas: Partial<PapelDelTablero>): PapelDelTablero => ({
  rubro: 500,
  papel: 'Caja',
  estado: 'medio',
  ...mas,
});
const ver = (papeles: PapelDelTablero[], mas: Partial<PaperBoard> = {}) =>
  vistaTablero({ papeles, ...mas }, null, null)!;

test('cada papel dice cómo va hoy y por qué', () => {
  const probado = { esfuerzo: 'medium', motivo_esfuerzo: 'probado' };
  const corriendo = (mas = {}) => [
    {
      estado: 'corriendo',
      esfuerzo: 'max',
      revision: 'juez',
      motivo_esfuerzo: 'primera',
      motivo_revision: 'primera',
      ...mas,
    },
  ];
  const casos: [Partial<PapelDelTablero>, etiqueta: string, que: string, porque: string | null][] =
    [
      [
        { estado: 'firme', seguidas: 3, hoy: { ...probado, juez: null, cada: 10 } },
        'Firme',
        'Hoy va normal; el asistente revisor, uno de cada diez por sorteo.',
        'Quedó firme con 3 corridas seguidas, normal, sin falla.',
      ],
      [
        { seguidas: 1, hoy: { ...probado, juez: false, motivo: 'sin_sorteo' } },
        'Normal',
        'Hoy va normal y sin el asistente revisor.',
        'Ya está probado con esta empresa y esta vez no le tocó el sorteo; lleva 1 corrida normal sin falla y con 3 queda firme.',
      ],
      [
        {
          estado: 'regresa_maximo',
          hoy: { esfuerzo: 'max', motivo_esfuerzo: 'regresa', juez: true },
        },
        'Regresa a fondo',
        'Hoy va a fondo y con el asistente revisor.',
        'Su última corrida normal falló: así sigue hasta que una pase sin falla.',
      ],
      [
        { estado: 'nuevo', corridas: corriendo() },
        'Nuevo',
        'Hoy va a fondo y con el asistente revisor.',
        'Es su primera vez con esta empresa.',
      ],
      [
        // Volver a hacer uno aprobado para compararlo no cambia cómo va el siguiente.
        {
          corridas: corriendo({ regresion: true }),
          hoy: { ...probado, juez: true, motivo: 'probado' },
        },
        'Normal',
        'Hoy va normal y con el asistente revisor.',
        'Ya está probado con esta empresa.',
      ],
      [
        { hoy: { esfuerzo: 'max', motivo_esfuerzo: 'riesgo', riesgo: 'ingresos', juez: true } },
        'Siempre a fondo',
        'Hoy va a fondo y con el asistente revisor.',
        'Cubre un riesgo significativo de esta auditoría (ingresos).',
      ],
      [
        { estado: 'firme', hoy: { esfuerzo: 'max', motivo_esfuerzo: 'modelo', juez: true } },
        'A fondo',
        'Hoy va a fondo y con el asistente revisor.',
        'Todavía no se prueba normal con el modelo de Claude de hoy.',
      ],
    ];
  for (const [dado, etiqueta, que, porque] of casos) {
    const [fila] = ver([papel(dado)]).papeles;
    assert.deepEqual([fila!.etiqueta, fila!.hoy], [etiqueta, { que, porque }]);
  }
  const sinHoy = ver([papel({ razon: 'va en máximo, con juez, y no del juez de ayer' })])
    .papeles[0]!;
  assert.deepEqual(
    [sinHoy.hoy, sinHoy.razon],
    [null, 'Va a fondo, con el asistente revisor, y no del asistente revisor de ayer'],
  );
});

test('lo que tarda, lo que gasta y cómo le fue se dicen con lo que se midió', () => {
  const [fila] = ver([
    papel({
      tiempos: { medium: { minutos: 0.6 }, max: { minutos: 24.6 }, otro: { minutos: 3 } },
      gasto: { max: { semanal: { pct: 1.1, corridas: 2 } }, medium: {} },
      hoy: { esfuerzo: 'medium' },
      corridas: [
        { esfuerzo: 'medium', minutos: 8.4, resultado: 'cifra', por: 'juez', nota: 'El IVA.' },
      ],
      de_otra: { persona: 'Ana' },
    }),
  ]).papeles;
  assert.equal(fila!.tarda, 'Tarda menos de un minuto normal y unos 25 a fondo.');
  assert.deepEqual(
    fila!.porEsfuerzo.map(({ texto }) => texto),
    [
      'A fondo: unos 25 min · unos 1 % de tu semana',
      'Normal: menos de un minuto · lo que gasta, sin medir',
    ],
  );
  assert.equal(
    fila!.ultima,
    'Última corrida: normal · 8 min · el asistente revisor encontró una cifra mal',
  );
  assert.deepEqual([fila!.nota, fila!.deOtra], ['El IVA.', 'la compu de Ana']);
  // A la que no entregó nada, nadie la va a calificar.
  const quedo = (estado: string) => ver([papel({ corridas: [{ estado }] })]).papeles[0]!.ultima;
  assert.deepEqual(['terminada', 'detenida', 'en_fila'].map(quedo), [
    'Última corrida: sin calificar todavía',
    'Última corrida: no terminó',
    'Última corrida: espera su turno',
  ]);
  assert.deepEqual(Object.keys(fila!.minutos), ['medium', 'max', 'otro']);
  assert.equal(suele({ esfuerzo: 'max' }, fila!.minutos), 'suele tardar unos 25 min');
  assert.equal(suele({ esfuerzo: 'max', corrige: {} }, fila!.minutos), null);
});

test('sin medir nada se dice así, y de otras auditorías se toma el mismo papel', () => {
  assert.equal(vistaTablero({} as PaperBoard, null, null), null);
  const vista = ver([papel({})], {
    medicion: { modelo: 'claude-opus-5-5-20261009', fecha: '2026-10-09' },
    consumo: { max: { cinco: { pct: 3 } }, medium: { semanal: { pct: 0.5, corridas: 4 } } },
    despacho: [{ rubro: '500', papel: ' Cájas', tiempos: { max: { minutos: 20 } } }],
  });
  assert.equal(
    vista.pie,
    'Normal contra a fondo se midió con Claude Opus 5.5 el 9 de octubre de 2026.',
  );
  // Sin medirlo, la explicación no promete que lo probado va normal.
  assert.match(vista.explica.parrafos[0]!, /^Si un papel tarda más/);
  assert.match(ver([papel({})]).explica.parrafos[0]!, /^Por ahora todos van a fondo/);
  assert.deepEqual(Object.keys(vista.medido), ['medium']);
  assert.deepEqual(vista.despacho['500|cajas'], { minutos: { max: 20 }, gasto: {}, auditorias: 1 });
  assert.equal(vista.papeles[0]!.ultima, null);
  assert.equal(nombreDelModelo('otro-modelo'), 'otro-modelo');
});
