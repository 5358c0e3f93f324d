/*
 * Checks the calendar text that ics makes from sheets built by armar. leer inspects the raw lines
 * and then hands the text to a Python process, which needs the icalendar library, so escaping,
 * folding and dates are judged by an independent parser. The fold, the hash and the finished dates
 * are tested directly on the strings.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { python } from '../../../../plugin/de-prueba.ts';
import { armar } from './hoja.ts';
import { doblar, huella, ics } from './ics.ts';
import type { AgendaDate } from './registros.ts';

/** Lo que entiende un lector de calendarios que no es nuestro. */
const LEER = `
import icalendar, json, sys
dicho = icalendar.Calendar.from_ical(json.load(sys.stdin))
def cosa(e):
    alarma, = e.subcomponents
    return {"uid": str(e["uid"]), "de": e["dtstart"].dt.isoformat(), "a": e["dtend"].dt.isoformat(), "vez": e["sequence"],
            "titulo": str(e["summary"]), "nota": str(e["description"]), "avisa": alarma["trigger"].dt.total_seconds()}
print(json.dumps([cosa(e) for e in dicho.walk("VEVENT")]))`;

const HOY = new Date('2027-12-20T23:30');
/**
 * Mixes what must be escaped, a line break, a control character and letters of several bytes, and
 * is long enough to be folded.
 */
const EMPRESA =
  'Ñandú; “Peñón” y Hermanos,\r\nS.A.\\de C.V. con un nombre larguísimo \u0007🙂 de verdad';

function hojaDe(fechas: AgendaDate[], clave = 'local:/casa/de/Ana:2027') {
  const suya = {
    clave,
    titulo: `${EMPRESA}, 2027`,
    empresa: EMPRESA,
    ejercicio: '2027',
    fechas,
    cerrado: false,
    avance: null,
    espera: [],
    abrir: null,
    vieja: null,
    local: true,
  };
  return armar([suya], HOY);
}

function leer(fechas: AgendaDate[], ahora = HOY) {
  const { eventos, texto } = ics(hojaDe(fechas), { ahora });
  for (const renglon of texto.split('\r\n')) assert.ok(Buffer.byteLength(renglon) <= 75, renglon);
  // Rejects a line feed without its carriage return, and also "casa": the audit key holds a folder
  // path, which may reach the file only as a hash.
  assert.doesNotMatch(texto, /[^\r]\n|casa/);
  const { codigo, salida } = python(['-c', LEER], { entrada: texto });
  assert.equal(codigo, 0, salida);
  const leidos = JSON.parse(salida);
  assert.equal(leidos.length, eventos);
  return leidos;
}

test('otro programa lee cada fecha en su día, con su nombre entero y su aviso', () => {
  // Two events come out of four entries: "visitas" has no date, and "asamblea" repeats a uid
  // already taken by the earlier informe. The line break inside the legajo uid must not open a
  // line of its own.
  const [informe, legajo] = leer([
    { c: 'informe', f: '2027-12-31T00:00', u: 'informe-1' },
    { c: 'visitas' },
    { c: 'legajo', f: '2028-02-29', e: 'estimado', u: 'x\r\nATTACH:http://otra' },
    { c: 'asamblea', f: '2028-03-01', u: 'informe-1' },
  ]);
  assert.deepEqual(
    [informe.uid, informe.de, informe.a],
    ['informe-1@varemo', '2027-12-31', '2028-01-01'],
  );
  assert.equal(informe.avisa, -86_400);
  assert.equal(
    informe.titulo,
    `${EMPRESA.replace('\r', '').replace('\u0007', '')}, 2027: El informe`,
  );
  // The end day is exclusive, so 29 February ends on 1 March.
  assert.deepEqual([legajo.de, legajo.a], ['2028-02-29', '2028-03-01']);
  assert.match(legajo.nota, /^Estimada: 60 días .+\nLo agregó Varemo, .+ se pone al día\.$/);
});

test('agregarlo otra vez mueve las fechas, no las repite', () => {
  const [antes] = leer([{ c: 'informe', f: '2027-12-31' }]);
  const [despues] = leer([{ c: 'informe', f: '2028-01-15' }], new Date('2027-12-21T08:00'));
  // Without a uid the identifier is hashed from the audit key and c, not the date, so moving the
  // date keeps it. The sequence counts minutes, so a later export is higher.
  assert.equal(despues.uid, antes.uid);
  assert.ok(despues.vez > antes.vez);
  assert.deepEqual(leer([]), []);
});

test('la seña y el doblez son los de siempre', () => {
  assert.deepEqual(['abc', ''].map(huella), ['1a47e90bd08b9f87', '811c9dc501000193']);
  const largos = doblar('ñ'.repeat(80))
    .split('\r\n')
    .map(uno => Buffer.byteLength(uno));
  // Each ñ takes 2 bytes: 37 make 74, and one more would pass 75. The next line starts with a
  // space, 1 + 74 = 75, and the last 6 letters give 1 + 12 = 13.
  assert.deepEqual(largos, [74, 75, 13]);
});

test('lo que ya se hizo antes de su día se quita del calendario, con su misma seña', () => {
  const una = (hechas: AgendaDate[]) =>
    armar(
      [
        {
          clave: 'a',
          titulo: 'Muestra, 2027',
          empresa: 'Muestra',
          ejercicio: '2027',
          fechas: [],
          hechas,
          cerrado: false,
          avance: null,
          espera: [],
          abrir: null,
          vieja: null,
          local: true,
        },
      ],
      HOY,
    );
  // Today is 20 December: the report still ahead is cancelled, the visit of the 1st is left alone,
  // and the one begun today stays without an alarm.
  const { eventos, texto } = ics(
    una([
      { c: 'informe', f: '2027-12-31', u: 'informe-1' },
      { c: 'visita_final', f: '2027-12-01', u: 'visita-1' },
      // La que alguien abrió antes se queda, en su día.
      { c: 'visita_preliminar', f: '2027-12-30', u: 'visita-2', d: '2027-12-20' },
    ]),
  );
  assert.match(
    texto,
    /UID:visita-2@varemo\r\n(?:(?!STATUS).)*DATE:20271220.*?TRANSPARENT\r\nEND:VEVENT/s,
  );
  // Finished or started items are written to the file but not counted as events.
  assert.equal(eventos, 0);
  assert.match(texto, /UID:informe-1@varemo\r\n.*STATUS:CANCELLED\r\nEND:VEVENT/s);
  assert.doesNotMatch(texto, /VALARM|visita-1/);
});
