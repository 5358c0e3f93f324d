/*
 * Runs armar and the date wording beneath it over audits built in memory, comparing the exact text
 * a user would read. A fixed HOY serves as the clock, so results don't depend on when the tests
 * run. The first test changes the process time zone and restores it before the others go on to
 * ordering, empty sheets and the filter by person.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { cuando, grupoDe } from './fechas.ts';
import { armar } from './hoja.ts';
import type { AgendaAudit, AgendaDate, AuditoriaLegible } from './registros.ts';

/**
 * Without a zone suffix the text is read as local time, so the zone must be set before calling
 * this.
 */
const dia = (texto: string, hora = 12) => new Date(`${texto}T${String(hora).padStart(2, '0')}:00`);

test('cada fecha cae en el día que una persona espera', t => {
  const suya = process.env.TZ;
  t.after(() => {
    // Assigning undefined to an environment variable would store the text "undefined", so a zone
    // that was not set has to be deleted.
    if (suya === undefined) delete process.env.TZ;
    else process.env.TZ = suya;
  });
  // Columns are today, the date, its group, chip, tone and long wording. From 27 March, 2 April is
  // 6 days away and still "semana"; 3 April is 7 days away and in another month, so "despues".
  // From 8 March, the 15th is also 7 days away but in the same month, so "mes".
  const casos: [string, string, string, string, string, string][] = [
    [
      '2027-03-27',
      '2027-03-23',
      'vencidas',
      'Venció hace 4 días',
      'rojo',
      'venció el martes 23 de marzo',
    ],
    [
      '2027-03-27',
      '2027-03-26',
      'vencidas',
      'Venció ayer',
      'rojo',
      'venció el viernes 26 de marzo',
    ],
    ['2027-03-27', '2027-03-27', 'semana', 'Hoy', 'warn', 'hoy'],
    ['2027-03-27', '2027-03-28', 'semana', 'Mañana', 'warn', 'mañana, domingo 28 de marzo'],
    ['2027-03-27', '2027-04-02', 'semana', 'Viernes 2', 'warn', 'el viernes 2 de abril'],
    ['2027-03-27', '2027-04-03', 'despues', '3 de abril', '', 'el sábado 3 de abril'],
    ['2027-03-08', '2027-03-15', 'mes', 'Lunes 15', 'azul', 'el lunes 15 de marzo'],
    [
      '2027-03-08',
      '2028-01-14',
      'despues',
      '14 de enero de 2028',
      '',
      'el viernes 14 de enero de 2028',
    ],
    ['2028-02-28', '2028-02-29', 'semana', 'Mañana', 'warn', 'mañana, martes 29 de febrero'],
    ['2027-12-31', '2028-01-01', 'semana', 'Mañana', 'warn', 'mañana, sábado 1 de enero de 2028'],
  ];
  // La de Tijuana cambia de horario el 14 de marzo de 2027.
  for (const zona of ['America/Mexico_City', 'America/Tijuana', 'Asia/Tokyo']) {
    process.env.TZ = zona;
    for (const [hoy, fecha, grupo, texto, tono, largo] of casos)
      for (const hora of [0, 23]) {
        // At 23:00 tomorrow is one hour away and at 0:00 a whole day, yet both must say "Mañana":
        // days are counted by calendar, not by elapsed hours.
        const ahora = dia(hoy, hora);
        assert.equal(grupoDe(fecha, ahora), grupo, `${zona}, ${fecha}`);
        assert.deepEqual(cuando(fecha, ahora), { texto, tono, largo }, `${zona}, ${fecha}`);
      }
  }
  // 2027 is not a leap year, so this is no date. The strict comparison also demands that largo be
  // absent, a gap cosaDe fills with a default.
  assert.deepEqual(cuando('2027-02-29', dia('2027-02-28')), { texto: '', tono: '' });
});

const HOY = dia('2027-03-08');
const auditoria = (titulo: string, fechas: AgendaDate[], mas: Partial<AuditoriaLegible> = {}) => ({
  clave: titulo,
  titulo,
  empresa: titulo,
  ejercicio: '2026',
  fechas,
  cerrado: false,
  avance: null,
  espera: [],
  abrir: null,
  vieja: null,
  local: true,
  ...mas,
});
const ilegible: AgendaAudit = { clave: 'x', error: 'dañada', local: true };

test('la hoja ordena por día, por lo que es y por auditoría, y sólo da por vencido lo que se puede vencer', () => {
  // Ábaco's second informe is dropped because the first of each c wins. Its past visit and its
  // estimated legajo are left out too, while the carta of 7 March does count as overdue.
  const hoja = armar(
    [
      auditoria('Zeta', [{ c: 'informe', f: '2027-03-10' }]),
      auditoria('Ábaco', [
        { c: 'informe', f: '2027-03-10T00:00' },
        { c: 'informe', f: '2027-03-09' },
        { c: 'visita_final', f: '2027-03-10' },
        { c: 'visita_preliminar', f: '2027-03-07' },
        { c: 'legajo', f: '2027-03-01', e: 'estimado' },
        { c: 'carta', f: '2027-03-07' },
        { c: 'otra', f: '2027-03-20', t: 'La cena' },
      ]),
      auditoria('Sin decidir', [{ c: 'visitas' }, { c: 'informe', f: null }, { c: 'carta' }]),
      auditoria('Cerrada', [{ c: 'informe', f: '2027-03-01' }], { cerrado: true }),
      // Lo que mandó otra compu puede venir de cualquier forma.
      auditoria('Rara', [null, 3, { c: 7 }, { c: 'informe', f: 'pronto' }] as never),
      ilegible,
    ],
    HOY,
  );
  const filas = hoja.grupos.map(({ clave, cosas }) => [
    clave,
    ...cosas.map(una => ('que' in una ? `${una.auditoria}: ${una.que}` : una.texto)),
  ]);
  // Three items share 10 March: the visit goes first by its place in CLAVES, then the two reports
  // by audit title. "despues" is missing because empty groups are removed.
  assert.deepEqual(filas, [
    ['vencidas', 'Ábaco: La carta de encargo firmada'],
    ['semana', 'Ábaco: La visita final', 'Ábaco: El informe', 'Zeta: El informe'],
    ['mes', 'Ábaco: La cena'],
    ['sin', 'Le falta decidir las visitas y la fecha comprometida del informe.'],
  ]);
  assert.equal(
    hoja.resumen,
    '1 vencida, 3 esta semana, 1 este mes, 1 sin fecha y 1 no se pudo leer',
  );
  // The 4 are the open, readable audits, "Rara" included. The 5 counts dated items, so the undated
  // row is not in it.
  assert.deepEqual([hoja.auditorias, hoja.total, hoja.errores, hoja.vacia], [4, 5, 1, false]);
  assert.deepEqual(hoja.notas, [
    '1 auditoría de esta compu no se pudo leer: sus fechas están en su calendario, al abrirla.',
  ]);
});

test('la única visita de una auditoría no sale como la final', () => {
  const [con, sin] = ['2027-03-10', null].map(f =>
    auditoria('A', [{ c: 'visita_final', f, t: 'La visita' }]),
  );
  const cosas = armar([con!, sin!], HOY).grupos.flatMap(grupo => [...grupo.cosas]);
  assert.deepEqual(
    cosas.map(una => ('que' in una ? una.que : una.texto)),
    ['La visita', 'Le falta la fecha de la visita.'],
  );
});

test('sin nada que enseñar dice por qué', () => {
  const sinNada = auditoria('A', []);
  // An unreadable audit alone gives no note and is not "vacia", since the error count already has
  // something to tell.
  const casos: [readonly AgendaAudit[], string | null, boolean][] = [
    [[], 'Aquí salen las fechas de tus auditorías en cuanto haya alguna.', true],
    [[ilegible], null, false],
    [[sinNada], 'Ninguna fecha por venir en tu auditoría.', true],
    [[sinNada, sinNada], 'Ninguna fecha por venir en tus 2 auditorías.', true],
  ];
  for (const [todas, nota, vacia] of casos) {
    const hoja = armar(todas, HOY);
    assert.deepEqual([hoja.nota, hoja.vacia], [nota, vacia]);
  }
});

test('el filtro sólo se ofrece si la llevan dos, y lo demás de la hoja es de quien se escogió', () => {
  const fechas = [{ c: 'informe', f: '2027-03-10' }];
  const todas = [
    auditoria('Mía', []),
    ilegible,
    auditoria('De Úrsula', fechas, { local: false, lleva: 'Úrsula' }),
    auditoria('De Ana', fechas, { local: false, lleva: 'Ana', deAntes: true }),
    auditoria('De nadie', fechas, { local: false, deAntes: true, compuDeAntes: false }),
  ];
  const etiquetas = armar(todas, HOY).personas.map(({ etiqueta }) => etiqueta);
  assert.deepEqual(etiquetas, [
    'Las de Ana',
    'Las de otra compu',
    'Las de Úrsula',
    'Las de esta compu',
  ]);
  // Both of these belong to this computer, so there is nothing to choose between.
  assert.deepEqual(armar(todas.slice(0, 2), HOY).personas, []);

  const mias = armar(todas, HOY, { quien: 'esta-compu' });
  assert.equal(mias.nota, 'Ninguna fecha por venir en las de esta compu.');
  assert.deepEqual([mias.errores, mias.deQuien], [1, 'Las de esta compu']);
  // Without compuDeAntes the audit counts as coming from an older version. The options stay at 4
  // because they are worked out before filtering.
  const deAna = armar(todas, HOY, { quien: 'p:Ana' });
  assert.deepEqual(deAna.notas, [
    'De 1 auditoría sólo se ven sus próximas fechas: su compu tiene una versión de Varemo de antes.',
  ]);
  assert.deepEqual([deAna.total, deAna.errores, deAna.personas.length], [1, 0, 4]);
  // An unknown key picks nobody, and without the filter even a valid key is ignored; both show the
  // whole sheet.
  for (const como of [{ quien: 'p:Luis' }, { quien: 'p:Ana', conFiltro: false }]) {
    const hoja = armar(todas, HOY, como);
    assert.deepEqual([hoja.quien, hoja.total], [null, 3]);
  }
});
