import assert from 'node:assert/strict';
import test from 'node:test';
import type { GenteCapacitada } from '../../../../despacho/capacitacion/comun/registros.ts';
import { ejemploCalidad, ejemploRevisor } from '../ejemplo.ts';
import { lineasDeRevision, quienMira } from '../palabras.ts';
import { calidadParaVer } from '../ver.ts';
import { horasDelEquipo, lineasDelEquipo } from './equipo.ts';
import { lineasDeFamiliaridad } from './familiaridad.ts';
import { lineasDeLaJunta, pastillaDeJuntas } from './juntas.ts';
import { lineasDePlaneacion } from './planeacion.ts';
import { lineasDelPunto, lineasDePuntos, pastillaDePuntos } from './puntos.ts';

const PIDE = { politica: true, vigente: false, cambio: false, falta: [], aprobada: null };
const conPlaneacion = (mas: object) =>
  calidadParaVer(ejemploCalidad('en_revision', { ...PIDE, ...mas }))!;
const conRevisor = (mas: object, momento: 'en_revision' | 'terminada' = 'en_revision') =>
  calidadParaVer({ ...ejemploCalidad(momento), ...ejemploRevisor(), ...mas })!;

test('la planeación dice lo que se aprueba, con lo que haya', () => {
  const aprobada = { quien: 'Julián Ortega', fecha: '2026-10-21' };
  const casos: [object, RegExp, RegExp][] = [
    [
      { materialidad: { global: 1_250_000.4 } },
      /^Tu despacho pide que Julián Ortega, el socio que firma, apruebe/,
      /hoy la materialidad global de \$1,250,000 y ningún riesgo significativo marcado\.$/,
    ],
    [
      { riesgos: [{}], programa: 1, materialidad: { global: 2e6, ejecucion: 1e6 } },
      /sólo corren los generales/,
      /global de \$2,000,000 y la de ejecución de \$1,000,000, 1 riesgo significativo y el programa de trabajo de 1 papel\.$/,
    ],
    [
      { falta: ['la materialidad', 'el alcance'] },
      /./,
      /^Todavía falta la materialidad y el alcance: se decide/,
    ],
    [{ vigente: true, aprobada }, /^La aprobó Julián Ortega el 21 de octubre de 2026: ya/, /./],
    [{ cambio: true, aprobada }, /^Cambió desde que Julián Ortega la aprobó/, /./],
  ];
  for (const [planeacion, primero, segundo] of casos) {
    const [uno, dos] = lineasDePlaneacion(conPlaneacion(planeacion), false);
    assert.match(uno!, primero);
    assert.match(dos!, segundo);
  }
  const [, , sinCopia] = lineasDePlaneacion(conPlaneacion({}), false, true);
  assert.match(sinCopia!, /^La aprueba .+ apagada, y sin ella no la ve: la prende el titular/);
  const [aElla] = lineasDePlaneacion(conPlaneacion({}), true);
  assert.match(aElla!, /^Tu despacho pide que apruebes la materialidad/);
});

test('los puntos cuentan lo que cambió y lo que se quedó sin marcar', () => {
  const van = (revisados: number) =>
    pastillaDePuntos(conRevisor(ejemploRevisor(revisados)).puntos!);
  assert.deepEqual(van(0), { texto: '0 de 9 revisados', tono: '' });
  assert.deepEqual(van(2), { texto: '1 de 9 revisados', tono: 'espera' });
  const revision = { fecha: '2026-11-05', quien: 'Laura Medina' };
  const punto = { clave: 'a', titulo: 'La NIA 570', revisiones: [revision, revision, revision] };
  const suya = conRevisor({
    puntos: [
      { ...punto, estado: 'cambio' },
      { clave: 'b', titulo: 'El informe' },
    ],
  });
  assert.deepEqual(lineasDelPunto(suya.puntos![0]!), [
    'Laura Medina lo revisó el 5 de noviembre de 2026; después cambió (3 veces).',
  ]);
  const terminada = {
    ...suya,
    terminada: { quien: '', fecha: '', conclusion: '', sinMarcar: ['a', 'b'], anoto: '' },
  };
  assert.equal(
    lineasDePuntos(terminada, true).at(-1),
    'Terminó con 2 puntos sin marcar: la NIA 570; el informe.',
  );
});

test('las horas del equipo sólo las ve quien ve las de todos, con el nombre escrito como sea', () => {
  const persona = { id: '1', nombre: 'Ána  SOLÍS', yo: false, rol: null, horasAno: 1, cursos: [] };
  const vista: GenteCapacitada = {
    ano: '2026',
    veTodos: true,
    evalua: false,
    anotaDeTodos: false,
    temas: [],
    personas: [{ ...persona, competencia: null }],
  };
  assert.deepEqual(horasDelEquipo(['Luis Mora', ' ana solis'], vista), [
    { etiqueta: 'La capacitación del equipo en 2026', texto: 'Ána  SOLÍS (1 hora).' },
  ]);
  const curso = { id: 'c', fecha: '', ano: '2026', horas: 40, tema: '', curso: '', de: '' };
  const enEnero = { ...vista, ano: '2027', personas: [{ ...vista.personas[0]!, cursos: [curso] }] };
  assert.deepEqual(horasDelEquipo(['Ana Solís'], enEnero, '2026'), [
    { etiqueta: 'La capacitación del equipo en 2026', texto: 'Ána  SOLÍS (40 horas).' },
  ]);
  assert.deepEqual(horasDelEquipo(['Ana Solís'], { ...vista, veTodos: false }), []);
  const sinGente = { ...ejemploRevisor().equipo, texto: '', gente: [], informe: '2027-03-28' };
  assert.deepEqual(lineasDelEquipo(conRevisor({ equipo: sinGente }), true, vista), [
    'El informe, para el 28 de marzo de 2027.',
  ]);
  // Sin despacho no hay a qué socio esperar, ni cuenta desde la cual confirmarlo.
  const sinFirma = { ...conRevisor({}), socioFirma: null };
  assert.match(String(lineasDelEquipo(sinFirma, false, null, null, true).at(-1)), /“La firmo yo”/);
});

test('los años del socio dicen qué salida se tomó, y las juntas, cuántas tocan', () => {
  const { familiaridad } = ejemploRevisor(0, 'falta', 8);
  const salida = (mas: object) =>
    lineasDeFamiliaridad(
      conRevisor({ familiaridad: { ...familiaridad, ...mas } }).familiaridad!,
    )[1]!;
  const decision = { quien: 'Julián', fecha: '', razon: 'Cambió su dirección' };
  assert.match(salida({ salida: 'revision' }), /la revisión de calidad de otro socio: no la quita/);
  assert.match(salida({ salida: 'no_hace_falta' }), /^Lo normal es que rote el socio/);
  assert.match(salida({ salida: 'no_hace_falta', decision }), /^Julián decidió que no hace falta/);

  const [una, otra] = conRevisor({}).juntas!;
  const hecha = { fecha: '', quien: '', asistieron: '', minuta: '' };
  const tocan = [una!, { ...otra!, toca: true }];
  assert.equal(pastillaDeJuntas(tocan).texto, 'Tocan 2');
  assert.equal(pastillaDeJuntas(tocan.map(junta => ({ ...junta, hecha }))).texto, 'Anotadas');
  const conSuPunto = { ...hecha, asistieron: 'Ana y Luis.', quien: 'Ana' };
  assert.deepEqual(lineasDeLaJunta({ ...una!, hecha: conSuPunto }), [
    { etiqueta: 'Estuvieron', texto: 'Ana y Luis. La anotó Ana.' },
  ]);
});

test('con el informe fechado, nada invita a lo que ya nadie puede hacer', () => {
  const de = (momento: 'por_decidir' | 'en_revision', mas: object = {}) => {
    const suya = { ...ejemploCalidad(momento, { ...PIDE, ...mas }), ...ejemploRevisor() };
    return calidadParaVer({ ...suya, fechado: true })!;
  };
  const revision = (momento: 'por_decidir' | 'en_revision', yo: string) => {
    const suya = de(momento);
    return lineasDeRevision(suya, quienMira(suya, yo)).join(' ');
  };
  for (const yo of ['p1', 'p9']) {
    assert.doesNotMatch(revision('por_decidir', yo), /[Ll]o decide|no se fecha/);
    assert.doesNotMatch(revision('en_revision', yo), /no se fecha/);
  }
  const aprobada = { quien: 'Julián Ortega', fecha: '2026-10-21' };
  assert.deepEqual(lineasDePlaneacion(de('en_revision', { cambio: true, aprobada }), false), [
    'La aprobó Julián Ortega el 21 de octubre de 2026. Después cambió.',
  ]);
  assert.doesNotMatch(
    lineasDelEquipo(de('en_revision'), false, null).join(' '),
    /Lo confirma|El informe, para/,
  );
  assert.deepEqual(de('en_revision').juntas, []);
  const terminada = { ...de('en_revision'), fechado: false, situacion: 'terminada' as const };
  for (const suya of [de('en_revision'), terminada])
    assert.doesNotMatch(lineasDePuntos(suya, true).join(' '), /conviene/);
});
