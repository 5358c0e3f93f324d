import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import type { AuditoriaCobrada, FirmFees } from './registros.ts';
import { type ConHuella, deEstaCompu, vistaHonorarios } from './vista.ts';

const quien = {
  nombres: new Map([['n', 'Norte']]),
  descifrar: (nombre: unknown) =>
    nombre === 'cifrado' ? 'Sur' : nombre === 'el de antes' ? 'Sureste' : null,
};
const medida = {
  empresa: 'n',
  ejercicio: '2026',
  horas_revision: 1234.46,
  horas_agente: 2,
  compus: 1,
};
const anotado = (valor: number, fuente = '') => ({ valor, fuente });
const ver = (despacho: FirmFees['despacho'], ...auditorias: Partial<AuditoriaCobrada>[]) =>
  vistaHonorarios(
    { datos: { despacho, auditorias: auditorias.map(una => ({ ...medida, ...una })) } },
    quien,
  );
const fila = (una: Partial<AuditoriaCobrada>) => ver({}, una).filas[0]!;
const textos = (pastillas: readonly { texto: unknown; tono?: string }[]) =>
  pastillas.map(({ texto, tono }) => (tono ? `${texto} · ${tono}` : texto));

test('cada cifra dice de dónde sale; lo que nadie anotó falta, y no se escribe como cero', () => {
  const todo = fila({
    otras_horas: anotado(164, 'Los tiempos'),
    honorarios: anotado(4_250_000, 'La carta'),
    por_hora: 3039.2,
    diferencia: -0.06,
    semanas: 1,
    margen: 0,
    costo: {
      gente: 4_249_000.4,
      claude: 999.6,
      total: 4_250_000,
      con_claude: true,
      falta_otras: false,
    },
    presupuesto_horas: anotado(1100),
    desvio_horas: 0.26,
    cobro: { estado: 'pagado' },
  });
  assert.deepEqual(todo.renglones, [
    'Varemo midió 1,234.5 h de revisión de tu equipo y 2 h del asistente.',
    'Otras horas de tu equipo: 164 h (Los tiempos).',
    'Se cobraron $4,250,000 sin IVA (La carta).',
    '$3,039 por hora de tu equipo, 6 % abajo del promedio del despacho.',
    'Sus papeles gastaron lo de 1 semana del límite de Claude de la compu que los hizo.',
    'Costó unos $4,250,000: $4,249,000 de tu equipo y $1,000 de Claude. Quedan $0 contra lo que se cobró.',
    'Se presupuestaron 1,100 h de tu equipo: llevó 26 % más.',
  ]);
  assert.deepEqual(textos(todo.cifras), [
    'Costó $4,250,000',
    'Quedan $0 · ok',
    '26 % más horas de lo presupuestado · warn',
    '$3,039 por hora',
  ]);

  const aMedias = fila({
    honorarios: anotado(100),
    presupuesto_horas: anotado(80, 'El plan'),
    margen: -50,
    costo: { gente: 150, claude: 0, total: 150, con_claude: false, falta_otras: true },
  });
  assert.deepEqual(textos(aMedias.cifras), ['Costó al menos $150', 'Faltan $50 · rojo']);
  assert.match(aMedias.cobrado!, /^Se cobraron \$100 sin IVA\. Falta anotar las otras horas/);
  assert.match(aMedias.renglones.join('\n'), /Falta anotar las otras horas.*\n.*sale de menos/);
  assert.equal(aMedias.renglones.at(-1), 'Se presupuestaron 80 h de tu equipo (El plan).');
  assert.deepEqual(fila({ compus: 0, horas_revision: 0 }).renglones, [
    'Varemo todavía no mide tiempo en ella.',
  ]);
  for (const [desvio_horas, dice] of [
    [0, 'Las horas presupuestadas'],
    [0.25, '25 % más horas de lo presupuestado'],
    [-0.1, '10 % menos horas de lo presupuestado'],
  ] as const)
    assert.deepEqual(textos(fila({ presupuesto_horas: anotado(8), desvio_horas }).cifras), [dice]);
});

test('la propuesta sale de las parecidas o, sin ellas, del promedio; y avisa si no alcanza', () => {
  const cotizador = {
    anio: 2027,
    parecidas: 1,
    mismo_tamano: false,
    horas: 100,
    por_hora: 50,
    monto: 5000,
    costo: { total: 9000 },
    debajo_del_costo: true,
  };
  const conParecidas = fila({ cotizador, avisos: ['muy_abajo', 'de otra versión'] });
  assert.equal(
    conParecidas.cotiza,
    'Para cotizar la de 2027: con 1 auditoría parecida de tu despacho (de la misma complejidad y un tamaño al lado), unas 100 h de tu equipo, a $50 la hora: unos $5,000. Costaría unos $9,000.',
  );
  assert.deepEqual(
    conParecidas.avisos.map(({ clave }) => clave),
    ['muy_abajo', 'propuesta_bajo_costo'],
  );
  const costo = { gente: 9000, claude: 0, total: 9000, con_claude: false, falta_otras: false };
  assert.equal(
    fila({ cotizar: { anio: 2027, monto: 8000 }, costo }).cotiza,
    'Para cotizar la de 2027: con las mismas horas, al promedio del despacho, unos $8,000; no alcanza para lo que costó ésta ($9,000).',
  );
});

test('quien no puede verlo no ve nada; de una sola auditoría, el promedio lo dice', () => {
  for (const [r, puede] of [
    [null, false],
    [{ sinNube: true }, false],
    [{ noPuede: true }, false],
    [{ sinServicio: true }, false],
    [{ error: 'No hay red.' }, true],
  ] as const)
    assert.deepEqual(
      [vistaHonorarios(r, quien).puede, vistaHonorarios(r, quien).filas],
      [puede, []],
    );
  const { pie, costo } = ver({
    promedio_por_hora: 1180.5,
    auditorias_con_todo: 1,
    costo_hora: anotado(450, 'Nómina'),
  });
  assert.match(pie!, /\$1,181 por hora de tu equipo, de 1 auditoría con todo.*Con una sola/);
  assert.match(costo!.texto, /despacho \$450 \(Nómina\)\. Falta lo que paga por Claude\.$/);
});

test('las de otra compu dicen de quién son, y las que la nube no conoce van al final', () => {
  const trabajo = '/norte' as Trabajo;
  const ejercicios = ['2024', '2025', '2026'];
  const cerrados = ['2024', '2025'];
  const norte: ConHuella = { huella: 'n', trabajo, empresa: 'Norte', ejercicios, cerrados };
  // En ésta se trabajan dos años.
  const suya = { huella: 'x', trabajo: '/nueva' as Trabajo, empresa: 'Nueva' };
  const nueva = { ...norte, ...suya, cerrados: ['2024'] };
  const vista = ver(
    {},
    { ejercicio: '2025' },
    { ejercicio: '2024' },
    { empresa: 's', nombre: 'cifrado' },
    { empresa: 's', nombre: 'el de antes', ejercicio: '2025' },
    { empresa: 'z', nombre: 'de otra llave' },
  );
  const { filas } = deEstaCompu(vista, [norte, nueva]);
  assert.deepEqual(
    filas.map(una => [una.titulo, una.renglones[0]!.slice(0, 12)]),
    [
      ['Norte, 2025', 'Varemo midió'],
      ['Norte, 2024', 'Varemo midió'],
      ['Sur, 2026', 'La lleva otr'],
      ['Sur, 2025', 'La lleva otr'],
      ['Otra auditoría del despacho, 2026', 'Varemo midió'],
      ['Norte, 2026', 'Todavía no h'],
      ['Nueva, 2025', 'Todavía no h'],
      ['Nueva, 2026', 'Todavía no h'],
    ],
  );
  // Sin saber lo que hay, no se dice que no hay nada.
  const [sola] = deEstaCompu(vistaHonorarios({ error: 'No hay red.' }, quien), [norte]).filas;
  assert.deepEqual([sola!.titulo, sola!.renglones], ['Norte, 2026', []]);
});
