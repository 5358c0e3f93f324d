/*
 * Runs the year selector, the split between live and archived audits, the search and the glossary
 * filter against small lists written by hand. The audits come from one factory, and the current
 * day is handed to the selector, so results don't change with the calendar. Expectations cover
 * order and cut as well as matches, so a change in ranking or grouping also fails here.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { anios, buscar, delAnio, filtrarGlosario, type ItemDeBusqueda } from './navegar.ts';

const auditoria = (ejercicio: string, cerrado: string | null = null, empresa = 'Una') => ({
  ejercicio,
  cerrado,
  empresa,
});
/**
 * Only its being non-empty matters: a sealed audit is one whose `cerrado` is truthy, and the day
 * itself is not read.
 */
const SELLADA = '2026-04-10';

test('se entra por un año con trabajo vivo, y caben dos años y «Todos»', () => {
  const casos = [
    { son: [], opciones: ['Todos'], deEntrada: '2026', sale: false },
    { son: [auditoria('2025')], opciones: ['2025', 'Todos'], deEntrada: '2025', sale: false },
    {
      son: [auditoria('2024', SELLADA), auditoria('2026'), auditoria('2025', SELLADA)],
      opciones: ['2026', '2025', 'Todos'],
      deEntrada: '2026',
      sale: true,
    },
    {
      son: [auditoria('2027', SELLADA), auditoria('2026', SELLADA), auditoria('2024')],
      opciones: ['2027', '2024', 'Todos'],
      deEntrada: '2024',
      sale: true,
    },
    {
      son: [auditoria('2024'), auditoria('2024')],
      deOtras: [auditoria('2026'), auditoria('2025')],
      opciones: ['2026', '2024', 'Todos'],
      deEntrada: '2024',
      sale: true,
    },
    {
      son: [auditoria('2024', SELLADA)],
      deOtras: [auditoria('2025')],
      opciones: ['2025', '2024', 'Todos'],
      deEntrada: '2025',
      sale: true,
    },
    {
      son: [auditoria('2026'), auditoria('2025'), auditoria('2025')],
      opciones: ['2026', '2025', 'Todos'],
      deEntrada: '2025',
      sale: true,
    },
    {
      son: [auditoria('2025'), auditoria('2026'), auditoria('2027')],
      opciones: ['2027', '2026', 'Todos'],
      deEntrada: '2026',
      sale: true,
    },
  ];
  // Months count from zero, so this is 1 July 2026. That fixes the year expected for the empty
  // list and, in the last case, breaks the tie between three years with one live audit each.
  for (const { son, deOtras, opciones, deEntrada, sale } of casos) {
    const r = anios(son, deOtras, new Date(2026, 6, 1));
    assert.deepEqual(
      [r.opciones.map(o => o.texto), r.deEntrada, r.sale],
      [opciones, deEntrada, sale],
    );
  }
  // Una de cada año: en enero se entra por la que se está cerrando.
  const deCadaAno = [auditoria('2027'), auditoria('2026')];
  // With nothing of its own, the selector falls back to the live ones elsewhere. Both years have
  // one audit, so only the date decides.
  assert.equal(anios([], deCadaAno, new Date(2027, 0, 4)).deEntrada, '2026');
  assert.equal(anios([], deCadaAno, new Date(2027, 6, 1)).deEntrada, '2027');
});

test('las archivadas van aparte: la más reciente primero y luego por nombre', () => {
  const lista = [
    auditoria('2024', SELLADA, 'Zeta'),
    auditoria('2025', SELLADA, 'óptica'),
    auditoria('2025', SELLADA, 'Norte'),
    auditoria('2026', null, 'Zorro'),
    auditoria('2026', null, 'Ave'),
  ];
  // Live ones keep the order they came in, so Zorro stays before Ave; only the archived are
  // sorted.
  const nombres = (anio: string) => {
    const { vivas, archivadas } = delAnio(lista, anio);
    return [vivas, archivadas].map(grupo => grupo.map(una => una.empresa));
  };
  assert.deepEqual(nombres('todos'), [
    ['Zorro', 'Ave'],
    ['Norte', 'óptica', 'Zeta'],
  ]);
  assert.deepEqual(nombres('2024'), [[], ['Zeta']]);
});

test('la búsqueda no se fija en acentos y pone primero lo que empieza con lo escrito', () => {
  const papeles: ItemDeBusqueda[] = [
    { titulo: 'Otra cédula', detalle: 'Conciliación de bancos' },
    { titulo: 'Partidas en conciliación bancaria' },
    { titulo: 'Conc banc de diciembre' },
    { titulo: 'Concentrado', detalle: 'Nada que ver' },
  ];
  const hallar = (texto: string) =>
    buscar(texto, { papeles }).flatMap(grupo => grupo.items.map(item => item.titulo));
  // The first title starts with the query, the second has both words in its title, and the third
  // needs its detail. “Concentrado” has “conc” but no “banc”.
  assert.deepEqual(hallar('  CONC  Bánc '), [
    'Conc banc de diciembre',
    'Partidas en conciliación bancaria',
    'Otra cédula',
  ]);
  assert.deepEqual(hallar('   '), []);
  // Las siglas se buscan como palabras: «iva» no es «definitiva».
  const deImpuestos = ['Visita definitiva', 'El IVA por mes', 'Significativas'];
  const [conIva] = buscar('iva', { papeles: deImpuestos.map(titulo => ({ titulo })) });
  assert.deepEqual(
    conIva?.items.map(({ titulo }) => titulo),
    ['El IVA por mes'],
  );
  // Como la dice una factura, o como se dio de alta.
  const formas = [' SAPI de CV', ', S.A.P.I. DE C.V.', ', S. A. P. I. de C. V.'];
  for (const una of formas)
    for (const otra of formas) {
      // Nine pairs, each spelling looked up against each stored one, since both sides are
      // normalized the same way.
      const auditorias = [{ titulo: `Añil & Hijos${una}` }];
      assert.equal(buscar(`añil & hijos${otra}`, { auditorias }).length, 1, `${una}: ${otra}`);
    }
  const pendientes = ['P10', 'P2', 'P1'].map(titulo => ({ titulo }));
  assert.deepEqual(
    buscar('p', { pendientes })[0]!.items.map(({ titulo }) => titulo),
    ['P1', 'P2', 'P10'],
  );

  const muchos = Array.from({ length: 9 }, (_, i) => ({ titulo: `Papel ${i}`, extra: '2026' }));
  // The glossary goes in first and comes out last: groups follow the order of GRUPOS. The cut at
  // six leaves `total` at nine.
  const grupos = buscar<ItemDeBusqueda>('2026', {
    glosario: [{ titulo: 'De 2026' }],
    papeles: muchos,
  });
  assert.deepEqual(
    grupos.map(({ titulo, total, items }) => [titulo, total, items.length]),
    [
      ['Papeles', 9, 6],
      ['Glosario', 1, 1],
    ],
  );
});

test('el glosario se filtra por su palabra, sus otras formas y lo que dice', () => {
  const terminos = [
    { termino: 'Ficha', que_es: 'Lo que se sabe de la empresa.', formas: ['expediente'] },
    { termino: 'Cédula', que_es: 'Un papel.' },
  ];
  const nombres = (texto: string) => filtrarGlosario(terminos, texto).map(t => t.termino);
  // A blank text splits into empty words, which any entry contains, so nothing is filtered out.
  assert.deepEqual(nombres(' '), ['Ficha', 'Cédula']);
  assert.deepEqual(nombres('EXPEDIENTE empresa'), ['Ficha']);
  assert.deepEqual(nombres('cedula'), ['Cédula']);
  assert.deepEqual(nombres('xyzwq'), []);
  assert.deepEqual(filtrarGlosario(null, ''), []);
});
