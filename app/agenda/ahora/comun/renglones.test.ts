import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Corrida, Papel } from '../../../cimientos/panel/comun/avance.ts';
import { conQue, type DelAsistente, type LoDeAhora, renglonesDeAhora } from './renglones.ts';

const T = new Date(2026, 9, 9, 12).getTime();
const hace = (minutos: number) => new Date(T - minutos * 60_000).toISOString();
const LIBRE: DelAsistente = {
  ocupado: false,
  actividad: null,
  plan: null,
  ultimoPaso: null,
  conAvisos: true,
  aparte: [],
  detenidos: [],
};
const corrida = (mas: Partial<Corrida>): Corrida => ({
  id: 'c',
  rubro: '500',
  papel: 'Caja',
  estado: 'corriendo',
  inicio: hace(5),
  ...mas,
});
const papel = (nombre: string, mas: Partial<Papel>): Papel => ({
  rubro: '500',
  nombre,
  estado: 'calificando',
  desde: hace(1),
  ...mas,
});
const dicen = (todo: Partial<LoDeAhora>) =>
  renglonesDeAhora(
    {
      corridas: [],
      avance: null,
      memoriaFila: null,
      programados: [],
      conCopia: false,
      firma: false,
      minutosDe: () => ({ max: 24.6 }),
      asistente: LIBRE,
      ...todo,
    },
    T,
  ).map(({ pasa, con, detalle, porque, viva, tono }) => [
    [pasa, conQue({ pasa, con })].filter(Boolean).join(' '),
    detalle,
    ...(porque ? [porque] : []),
    viva ? 'viva' : tono,
  ]);

test('cada corrida dice en qué va, desde cuándo y por qué', () => {
  const casos: [Partial<Corrida>, string[] | null][] = [
    [
      {
        ultima: { texto: 'Sumando.' },
        esfuerzo: 'max',
        motivo_esfuerzo: 'riesgo',
        riesgo: 'ventas',
      },
      [
        'Elaborando “Caja”',
        'Sumando · empezó hace 5 min · suele tardar unos 25 min',
        'Va a fondo: cubre un riesgo significativo de esta auditoría, tarda más.',
        'viva',
      ],
    ],
    [
      { ultima: { texto: 'Now check the file' }, corrige: { de: 'x' }, esfuerzo: 'max' },
      [
        'Corrigiendo “Caja”',
        'Planeando lo que sigue · empezó hace 5 min',
        'Es su corrección: sólo cambia lo que encontró su revisión, y lo comprueba un programa.',
        'viva',
      ],
    ],
    [
      { sin_red: { desde: hace(3) }, esperando_limite: { desde: hace(9) } },
      [
        'Esperando el internet “Caja”',
        'Se fue el internet: Claude lo intenta solo y sigue donde iba · desde hace 3 min',
        'corto',
      ],
    ],
    [
      { estado: 'en_fila' },
      [
        'En fila “Caja”',
        'Arranca sola en cuanto haya lugar en esta compu · desde hace 5 min',
        'fila-espera',
      ],
    ],
    [
      {
        estado: 'en_fila',
        espera: 'esperando su turno',
        volvio: { por: 'corte', cuando: hace(41) },
      },
      [
        'Volvió a la fila “Caja”',
        'Se cortó de golpe hace 41 min y volvió a su lugar: arranca solo · Esperando su turno',
        'fila-espera',
      ],
    ],
    [
      {
        estado: 'en_fila',
        espera: 'cierra “Caja.xlsx” en Excel: ya está la versión nueva',
        espera_tipo: 'abierto',
        volvio: { por: 'corte', cuando: hace(41) },
      },
      [
        'Por entregar “Caja”',
        'Cierra “Caja.xlsx” en Excel: ya está la versión nueva · desde hace 5 min',
        'fila-espera',
      ],
    ],
    [
      { estado: 'interrumpida' },
      [
        'Se interrumpió “Caja”',
        'Platícalo con el asistente: revisa lo que alcanzó a hacer y si se vuelve a correr.',
        'corto',
      ],
    ],
    [{ estado: 'interrumpida', siguio_en: 'otra' }, null],
    [{ estado: 'terminada' }, null],
  ];
  for (const [mas, dice] of casos)
    assert.deepEqual(dicen({ corridas: [corrida(mas)] }), dice ? [dice] : []);

  // Al socio que firma no se le habla de él como de otro.
  const espera = 'espera a que el socio que firma apruebe la planeación';
  const detenida = [corrida({ estado: 'en_fila', espera_tipo: 'planeacion', espera })];
  for (const [firma, dice] of [
    [false, /^Espera a que el socio/],
    [true, /^Espera a que apruebes la planeación · /],
  ] as const)
    assert.match(dicen({ corridas: detenida, firma })[0]![1]!, dice);

  // Lo que ya se volvió a hacer no se sigue contando como interrumpido.
  const papeles = [papel('Caja', { estado: 'listo', corrida: 'nueva' })];
  const corridas = [corrida({ estado: 'interrumpida' })];
  assert.deepEqual(dicen({ corridas, avance: { rubros: [], papeles } }), []);
});

test('primero va lo que corre, y de lo que espera, lo que sigue en la fila', () => {
  // Como llegan: lo más nuevo antes.
  const corridas = [
    corrida({ papel: 'Pedido a mano', estado: 'en_fila', inicio: hace(1), a_mano: true }),
    corrida({ papel: 'Volvió a su lugar', estado: 'en_fila', inicio: hace(1), desde: hace(20) }),
    corrida({ papel: 'C', estado: 'en_fila', inicio: hace(1) }),
    corrida({ papel: 'B', estado: 'en_fila', inicio: hace(9), en_fila_desde: hace(2) }),
    corrida({ papel: 'A', inicio: hace(5) }),
  ];
  const avance = { rubros: [], papeles: [papel('D', {})] };
  assert.deepEqual(
    dicen({ corridas, avance }).map(([pasa]) => pasa),
    [
      'Elaborando “A”',
      'Calificando “D”',
      'En fila “Pedido a mano”',
      'En fila “Volvió a su lugar”',
      'En fila “B”',
      'En fila “C”',
    ],
  );
});

test('quien califica un papel se ve una vez; los demás asistentes, cada uno en su renglón', () => {
  const aparte = (nombre: string) => ({ id: nombre, nombre, desde: T - 60_000, paso: null });
  const asistente = {
    ...LIBRE,
    aparte: [aparte('Calificar “Revisión de bancos”'), aparte('Mapear ventas'), aparte('')],
    detenidos: [{ id: 'x', nombre: 'Leer actas', t: T - 120_000 }],
    // No es de quien califica, sino de uno que ya acabó.
    ultimoPaso: { texto: 'Leyendo facturas', encargo: 'Buscar facturas', t: T },
  };
  const papeles = [papel('Revisión de Bancos', { corrida: 'c' })];
  const corridas = [corrida({ estado: 'terminada', revision: 'juez' })];
  const sigue = 'empezó hace 1 min · sigue aunque el asistente esté libre';
  assert.deepEqual(dicen({ corridas, avance: { rubros: [], papeles }, asistente }), [
    [
      'Calificando “Revisión de Bancos”',
      'Lo revisa el asistente revisor · empezó hace 1 min',
      'El asistente revisor tarda casi lo mismo que el papel.',
      'viva',
    ],
    ['Un asistente: Mapear ventas', sigue, 'viva'],
    ['Un asistente aparte', sigue, 'viva'],
    [
      'Se detuvo “Leer actas”',
      'No terminó (hace 2 min). Si lo necesitas, platícalo: el asistente lo vuelve a lanzar.',
      'corto',
    ],
  ]);
});

test('el plan se ve mientras le falte algo o el asistente trabaje', () => {
  const plan = (hechos: number, mas = {}) => ({
    pasos: [],
    hechos,
    total: 7,
    ahora: null,
    detenido: false,
    termina: null,
    listo: hechos === 7,
    resumen: `${hechos} de 7`,
    ...mas,
  });
  const con = (mas: Partial<DelAsistente>) => dicen({ asistente: { ...LIBRE, ...mas } });
  assert.deepEqual(con({ plan: plan(7) }), []);
  assert.deepEqual(con({ ocupado: true }), [['El asistente', 'Trabajando', 'viva']]);
  assert.deepEqual(con({ plan: plan(3) }), [['Su plan · 3 de 7', 'Se quedó ahí', 'quieto']]);
  assert.deepEqual(con({ plan: plan(7), ocupado: true, actividad: 'Leyendo' }), [
    ['Su plan · 7 de 7', 'Terminó todos sus pasos', 'viva'],
    ['El asistente', 'Leyendo', 'viva'],
  ]);
  const enCurso = plan(3, { ahora: 'Mapeando', termina: '1:05 p. m.' });
  const dice = (mas: Partial<DelAsistente>) =>
    con({ plan: enCurso, ...mas }).find(([pasa]) => pasa?.startsWith('Su plan'))![1];
  const va = 'Ahora: Mapeando · calcula terminar hacia la 1:05 p. m.';
  assert.equal(dice({ ocupado: true }), va);
  assert.equal(dice({ aparte: [{ id: 'a', nombre: 'Mapear', desde: T, paso: null }] }), va);
  assert.equal(dice({}), 'Se quedó en: Mapeando');
  // Lo detuvieron ahí, y ya hace otra cosa.
  const detenido = { plan: { ...enCurso, detenido: true }, ocupado: true };
  assert.equal(dice(detenido), 'Se quedó en: Mapeando');
});
