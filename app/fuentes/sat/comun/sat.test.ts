/*
 * Checks the wording that the SAT screens show for a given state. Stored results pass through
 * leerPruebas and leerLista69b, or a SatState is built by hand, and then resumen, filasDePruebas
 * or lista69b turns it into text that is compared with exact sentences or patterns. VAN and the
 * sat builder are shared by the first two tests, which override just what each case needs. Nothing
 * here contacts the SAT, so a failure points to the reading or the wording.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import { fechaCorta, fechaLarga, listos, tiempo } from './cifras.ts';
import { leerFin, leerLista69b, leerPruebas } from './leer.ts';
import { lista69b } from './lista69b.ts';
import type { Fin, SatState } from './registros.ts';
import { filasDePruebas, pregunta, resumen } from './resumen.ts';

/**
 * Half-way on purpose: 9 of 26 parts is neither empty nor finished, so a plain sat({}) lands in
 * the "A medias" branch.
 */
const VAN = { ejercicio: '2025', rangos: 26, hechos: 9, registros: 412_345 };
/**
 * mas is spread last and replaces whole fields: passing estado drops VAN unless the case spreads
 * it in again.
 */
const sat = (mas: Partial<SatState>, fin: Fin | null = null): SatState => ({
  trabajo: comoTrabajo('/a'),
  estado: VAN,
  pruebas: null,
  lista69b: null,
  corriendo: false,
  que: null,
  cer: null,
  key: null,
  fin,
  ...mas,
});

test('en qué va se dice con lo que de verdad pasó', () => {
  // 2400 seconds is 40 minutes, the figure expected in the first running case.
  const baja = { estado: { ...VAN, falta_segundos: 2400 }, corriendo: true };
  // Used as the complete estado, without rangos, to show that the invoice download reads its own
  // counts and not those of the year.
  const folios = { folios: { total: 37, bajados: 5, faltan: 32 } };
  // Each row holds a state, its exact title and a pattern for its text. Anchored patterns also
  // prove that nothing is added, such as the title repeated at the start of "Revisa tu internet."
  const casos: [SatState | null, string, RegExp][] = [
    [null, 'Los comprobantes del SAT', /^Baja del SAT/],
    [
      sat(baja),
      'Bajando del SAT',
      /^Van 9 de 26 partes del año: 412,345 comprobantes\. Faltan unos 40 minutos\.$/,
    ],
    [sat({ corriendo: true }), 'Bajando del SAT', /Cuánto falta se sabe al terminar la primera/],
    [
      sat({ ...baja, que: 'xml', estado: folios }),
      'Bajando sus facturas del SAT',
      /^Van 5 de 37 facturas\.$/,
    ],
    [sat({}), 'A medias', /412,345 comprobantes\.$/],
    [sat({ estado: { ...VAN, registros: 1 } }), 'A medias', /: 1 comprobante\.$/],
    [
      sat(
        {},
        { ok: false, por: 'no_contesta', que_hacer: 'El SAT no contesta. Revisa tu internet.' },
      ),
      'El SAT no contesta',
      /^Revisa tu internet\.$/,
    ],
    [
      sat({}, { ok: false, por: 'rechazo', que_hacer: 'Dijo que no.' }),
      'El SAT no aceptó todo',
      /^Dijo que no\.$/,
    ],
    [
      sat({}, { ok: false, que_hacer: 'Revisa que tenga espacio.' }),
      'No se pudo bajar todo',
      /espacio/,
    ],
    [
      sat({}, { ok: false, efirma: true, error: 'No abre.' }),
      'La e.firma no sirvió',
      /^No abre\.$/,
    ],
    [sat({}, { ok: false, ocupado: true, error: 'Espera.' }), 'Ya se está bajando', /^Espera\.$/],
  ];
  for (const [suyo, titulo, texto] of casos) {
    assert.equal(resumen(suyo).titulo, titulo);
    assert.match(resumen(suyo).texto, texto);
  }
  // hasta marks a year still in progress, so the title changes although all 26 parts are done.
  const hastaHoy = { ...VAN, hechos: 26, terminado: true, hasta: '2025-12-22' };
  const enCurso = resumen(sat({ estado: hastaHoy }));
  assert.equal(enCurso.titulo, 'Ya está lo que va del año');
  assert.match(enCurso.nota, /^Llega hasta el 22 de diciembre de 2025: /);
  // Con el año ya bajado, quien escribió mal la contraseña sigue pidiendo las facturas que faltan, no el año.
  const faltan = { id: 'sat_sin_factura', cuantos: 145 };
  // The cast lets the fixture carry just the fields that are read. por_bajar is absent, so
  // sinFactura falls back to cuantos, 145.
  const pruebas = { ok: true, cuando: '2026-12-22', pruebas: [faltan] } as never;
  // Two kinds of failure by two values of terminado make four cases. The 145 missing invoices stay
  // the same in all four, so terminado is what decides whether comparar is offered.
  for (const fin of [{ efirma: true }, { que_hacer: 'El SAT no contesta.' }])
    for (const terminado of [true, false]) {
      const estado = { ...hastaHoy, terminado };
      const sigue = resumen(sat({ estado, pruebas }, { ok: false, ...fin })).comparar === true;
      assert.equal(sigue, terminado);
    }
  // Y a medias, se ofrece seguir; sin nada pedido, empezar.
  for (const estado of [VAN, {}])
    assert.equal(
      resumen(sat({ estado }, { ok: false, efirma: true })).seguir,
      'rangos' in estado || undefined,
    );
  // En los primeros días de enero no hay nada que bajar, y se dice.
  assert.equal(
    resumen(sat({ estado: {} }, { ok: true, que_hacer: 'Desde el 5.' })).nota,
    'Desde el 5.',
  );
  // Si lo último que dijo era su avance, se cortó: no acabó bien.
  assert.equal(leerFin({ evento: 'avance', terminado: true }).ok, false);
});

test('sólo sale en verde lo que se revisó entero, con todo lo que ya se bajó', () => {
  const estado = { ...VAN, terminado: true };
  // Serves both as comparison and as list check, since the freshness rule reads the same ok and
  // registros from either.
  const hecha = { ok: true, registros: VAN.registros, pruebas: [{ cuantos: 0 }] };
  // Stores both results under 2025 and reads them back through the real readers; null stands for a
  // check that was not made.
  const con = (pruebas: object | null, lista: object | null) =>
    sat({
      estado,
      pruebas: leerPruebas({ ejercicios: { 2025: pruebas } }, '2025'),
      lista69b: leerLista69b({ ejercicios: { 2025: lista } }, '2025'),
    });
  // The first was made with 9 records when there are now 412,345, so it is out of date. The second
  // has the right number but did not cover everything.
  const [deAntes, aMedias] = [
    { ...hecha, registros: 9 },
    { ...hecha, completo: false },
  ];
  // Just the first row may say "Listo"; its pattern allows a single sentence, so any "Falta" added
  // to the note would break it. In the last row the number of records matches and it is aviso that
  // withholds the green.
  const casos: [SatState, string, RegExp][] = [
    [con(hecha, hecha), 'Listo', /^Se compararon[^.]*\.$/],
    [con(null, hecha), 'Falta revisar', /^Falta compararlos/],
    [con(deAntes, hecha), 'Falta revisar', /^Falta compararlos/],
    [con(aMedias, hecha), 'Falta revisar', /^Se compararon con una parte/],
    [con(hecha, { ok: false }), 'Falta revisar', /Falta buscar a sus proveedores/],
    [con(hecha, deAntes), 'Falta revisar', /Falta buscar a sus proveedores/],
    [con(hecha, { ...hecha, aviso: 'Se usó la que ya estaba.' }), 'Falta revisar', /de hoy/],
  ];
  for (const [suyo, chip, nota] of casos) {
    assert.equal(resumen(suyo).chip.texto, chip);
    assert.match(resumen(suyo).nota, nota);
    // Con el legajo cerrado nada falta por hacer.
    const { chip: cerrado, nota: queda } = resumen(suyo, true);
    // The same states with the file closed must have no tone and must not contain "falta" in the
    // chip or the note, whatever was left undone.
    assert.deepEqual(
      [cerrado.tono, /falta/i.test(`${cerrado.texto} ${queda}`)],
      [undefined, false],
    );
  }
  assert.deepEqual(
    [hecha, aMedias].map(una => filasDePruebas(con(una, null).pruebas)[0]!.chip),
    [{ texto: 'Ninguna', tono: 'ok' }, { texto: 'Ninguna hasta ahora' }],
  );
});

test('lo que se halló es del año que se ve, no del último que se comparó', () => {
  const [suyo, otro] = [
    { ok: true, cuando: '2026' },
    { ok: true, cuando: '2025' },
  ];
  // The top level repeats the 2025 result next to the results by year. Asking for 2027 must give
  // undefined instead of that one, while suyo, which has no ejercicios, is still read for 2026.
  const dicho = { ...otro, ejercicios: { 2026: suyo, 2025: otro } };
  const cuando = (...de: Parameters<typeof leerPruebas>) => leerPruebas(...de)?.cuando;
  assert.deepEqual(
    [cuando(dicho, '2026'), cuando(dicho, '2027'), cuando(dicho, undefined), cuando(suyo, '2026')],
    ['2026', undefined, undefined, '2026'],
  );
});

test('los números y los días se leen como se dicen', () => {
  // Has no lado, so the expected line goes from the amount straight to the uuid.
  const una = { fecha: '2025-11-28 12:10:00', monto: -1200, uuid: 'A1' };
  const [fila] = filasDePruebas({ ok: true, pruebas: [{ cuantos: 1, ejemplos: [una] }] } as never);
  assert.deepEqual(fila!.ejemplos, ['28 de noviembre de 2025 · −$1,200.00 · A1']);
  // Covers both sides of the changes of unit: 3540 seconds is still 59 minutes, 3600 is one hour,
  // and 5400, an hour and a half, is said as 2. NaN gives an empty text.
  assert.deepEqual([20, 60, 3540, 3600, 5400, Number.NaN].map(tiempo), [
    'Falta menos de un minuto',
    'Falta un minuto',
    'Faltan unos 59 minutos',
    'Falta una hora',
    'Faltan unas 2 horas',
    '',
  ]);
  assert.equal(
    listos({ cer: null, key: null, contrasena: '' }),
    'Falta el certificado (.cer), la llave privada (.key) y su contraseña.',
  );
  assert.equal(listos({ cer: 'a', key: 'b', contrasena: 'c' }), '');
  assert.deepEqual(
    [fechaLarga('2026-09-30'), fechaCorta('2025-11-08'), fechaLarga('mañana')],
    ['30 de septiembre de 2026', 'el 8 de noviembre de 2025', ''],
  );
  assert.deepEqual(
    [1, 37].map(n => pregunta(n, false, null).pregunta),
    ['¿Bajar una factura del SAT?', '¿Bajar 37 facturas del SAT?'],
  );
});

test('la tarjeta del 69-B cuenta a quien sigue en la lista y a la empresa misma', () => {
  // Listed by default, with desde earlier than fecha so that both dates appear in the row; mas
  // overrides any of it.
  const uno = (rfc: string, mas = {}) => ({
    rfc,
    situacion: 'definitivo',
    indicio: true,
    desde: '2025-03-14',
    fecha: '2025-07-15',
    ...mas,
  });
  // mas comes after ok and proveedores, which lets the failure case at the end set ok to false.
  const leer = (mas: object) =>
    lista69b(
      leerLista69b({ ejercicios: { 2025: { ok: true, proveedores: 184, ...mas } } }, '2025'),
    );
  // Two suppliers still listed and one that left, so the count of 2 and the sentence about the
  // other one are checked together. A has no nombre and must be titled by its RFC.
  const con = leer({
    anios: ['2024', '2025'],
    hallados: [uno('A'), uno('B', { nombre: 'Be' }), uno('C', { indicio: false })],
    pendientes: ['P1'],
  });
  assert.equal(
    con.texto,
    'De 184 proveedores que le facturaron en 2024 y 2025, 2 están en la lista como presuntos o definitivos. Otro estuvo en ella y ya salió: desvirtuó o ganó su juicio.',
  );
  assert.deepEqual(
    [con.chip.texto, con.filas.map(f => f.titulo)],
    ['2 en la lista', ['RFC A', 'Be']],
  );
  assert.equal(
    con.filas[0]!.linea,
    'RFC A · en la lista desde el 14 de marzo de 2025; definitivo desde el 15 de julio de 2025',
  );
  assert.match(
    leer({ hallados: [uno('C', { situacion: 'desvirtuado', indicio: false })] }).salieron[0]!.linea,
    /estuvo en la lista desde el 14 de marzo de 2025; desvirtuó el 15 de julio de 2025$/,
  );
  assert.match(con.nota, /Ya se anotó un pendiente con lo que sigue/);

  const suya = uno('E', { situacion: 'presunto', fecha: '2026-10-06' });
  const misma = leer({ empresa: suya });
  assert.equal(
    misma.empresa?.texto,
    'La empresa misma está en la lista, como presunto desde el 6 de octubre de 2026.',
  );
  // The company alone makes the count 1, and its chip keeps the 'warn' of presunto instead of the
  // fallback red.
  assert.deepEqual([misma.chip.texto, misma.empresa?.chip.tono], ['1 en la lista', 'warn']);
  assert.match(misma.texto, /ninguno está en la lista como presunto ni como definitivo\.$/);

  const rota = leer({ ok: false, error: 'No se pudo.' });
  assert.deepEqual([rota.texto, rota.boton], ['No se pudo.', 'Intentar otra vez']);
  assert.equal(lista69b(null).boton, 'Revisar contra la lista');
});
