/*
 * Exercises how strong the evidence behind each paper is, and the risk matrix that rests on those
 * papers. The helper auditoria builds an engagement on disk with its mirrors, deliverables and
 * progress record, and returns functions to add source copies and to run the viewer again. Tests
 * change those files or call Python modules between viewer runs, so the state they share is the
 * folder and the order of steps inside a test matters. Several build two engagements, or replace
 * what the other computers report, to see what crosses between them. The later tests cover how a
 * significant risk may be weakened and when a conclusion still stands.
 */
import assert from 'node:assert/strict';
import { mkdirSync, readFileSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { verEvidencia } from '../../../app/firma/evidencia/comun/ver.ts';
import { programa, python } from '../../de-prueba.ts';
import { conLoDeOtra } from '../de-prueba.ts';

/**
 * Takes a JSON map from workbook path to cited names and writes the names in column A of the sheet
 * “Fuentes”, from row 4 down.
 */
const CITA = `
import json, sys
from openpyxl import Workbook
for ruta, documentos in json.loads(sys.argv[1]).items():
    libro = Workbook()
    hoja = libro.create_sheet("Fuentes")
    for n, uno in enumerate(documentos, 4):
        hoja.cell(n, 1, uno)
    libro.save(ruta)`;

/**
 * Text is written as it is and objects as JSON, so a test can also leave an empty file or content
 * that is not JSON.
 */
const dejar = (ruta: string, dicho: string | object) => {
  mkdirSync(dirname(ruta), { recursive: true });
  writeFileSync(ruta, typeof dicho === 'string' ? dicho : JSON.stringify(dicho));
};

/** Con sus papeles: `[nombre, estado, lo que cita]`. */
function auditoria(papeles: [nombre: string, estado: string, cita: string[], mas?: object][]) {
  const cwd = join(carpetaPasajera(), 'auditoria');
  const copias = Object.fromEntries(
    ['cliente', 'equipo', 'legajo'].map(de => [de, join(cwd, 'copias', de)]),
  );
  dejar(join(cwd, '_control/alta.json'), {
    empresa: 'Añil',
    ejercicios: { 2026: { espejos: copias } },
  });
  const suyos = papeles.map(([nombre, estado, , mas]) => {
    const entrega = `entregas/500/${nombre} (AGENTE).xlsx`;
    // The empty file creates the folder, which openpyxl needs in order to save; the real workbook
    // replaces it further down.
    dejar(join(cwd, entrega), '');
    dejar(join(cwd, `_control/corridas/${nombre}/estado.json`), {
      id: nombre,
      ejercicio: '2026',
      entrega: [entrega],
    });
    const aprobacion = { quien: 'Ana', fecha: '2026-10-01T18:00:00.000Z' };
    // Of the states used here, “revisado” is the one that carries an approval with a name and a
    // date.
    const firma = estado === 'revisado' ? { aprobacion } : {};
    // The extras come last and can replace the name: “Cuatro” is shown as “Saldos iniciales” while
    // its run and its file keep the old name.
    return { rubro: '500', nombre, estado, corrida: nombre, ...firma, ...mas };
  });
  const citan = papeles.map(([nombre, , cita]) => [
    join(cwd, `entregas/500/${nombre} (AGENTE).xlsx`),
    cita,
  ]);
  // One Python process writes the workbooks together; a failure here stops the test before it
  // reads half-built papers.
  assert.equal(python(['-c', CITA, JSON.stringify(Object.fromEntries(citan))]).codigo, 0);
  const rubros = [{ clave: '500', nombre: 'Bancos' }];
  dejar(join(cwd, '_control/avance.json'), {
    version: 1,
    ejercicios: { 2026: { rubros, papeles: suyos } },
  });
  assert.equal(programa('sellos.py', ['recibir'], { cwd }).falla, null);
  const copia = (lugar: string, dicho = 'x') => {
    // The first segment picks the mirror and the rest is the path inside it:
    // “cliente/Enero/Balanza.xlsx” lands in copias/cliente/archivos/Enero/Balanza.xlsx.
    const [de, ...ruta] = lugar.split('/');
    dejar(join(copias[de!]!, 'archivos', ...ruta), dicho);
  };
  // Runs the program anew on each call, so it sees whatever the test has just changed on disk.
  const visor = () => programa('calendario.py', ['visor'], { cwd }).dicho;
  return { cwd, copia, visor };
}

/**
 * The module name is pasted into the source, while the data travels as a JSON argument and needs
 * no quoting. The printed result of anotar is left in salida.
 */
const anotar = (cwd: string, que: string, dato: unknown) =>
  python(
    [
      '-c',
      `import json, sys
from pathlib import Path
from expediente import origenes, riesgos
print(${que}.anotar(Path("."), "2026", json.loads(sys.argv[1])))`,
      JSON.stringify(dato),
    ],
    { cwd },
  );

test('cada fuente vale por lo que se sabe de ella, y el papel por la más fuerte', () => {
  // Five papers but four expected in the result: “Sin acabar” is still to be corrected and is left
  // out of the reading.
  const { cwd, copia, visor } = auditoria([
    ['Uno', 'listo', ['Confirmación.pdf', 'Estado.pdf', 'Balanza vieja.xlsx']],
    ['Dos', 'listo', ['Vale.jpg', 'Hoja.pdf', 'Perdido.xlsx'], { riesgo: 'Que falte dinero' }],
    ['Tres', 'listo', ['Balanza vieja.xlsx', 'Carta.pdf']],
    ['Cuatro', 'listo', ['Balanza vieja.xlsx'], { nombre: 'Saldos iniciales' }],
    ['Sin acabar', 'por_corregir', ['Estado.pdf']],
  ]);
  copia('equipo/Confirmación.pdf', '%PDF /Font');
  copia('cliente/Estado.pdf', '%PDF /Font');
  copia('cliente/Vale.jpg');
  copia('cliente/Carta.pdf', '%PDF /Font de la empresa');
  copia('equipo/Carta.pdf', '%PDF /Font del banco');
  copia('cliente/Hoja.pdf', '%PDF /Image');
  copia('legajo/Balanza vieja.xlsx');
  const dichos = [
    ['equipo/Confirmación.pdf', 'tercero', null],
    ['cliente/Estado.pdf', 'tercero_por_la_empresa', null],
    ['equipo/Carta.pdf', 'tercero', null],
    ['cliente/Carta.pdf', 'empresa', null],
    ['cliente/Hoja.pdf', 'tercero_por_la_empresa', null],
  ];
  assert.equal(anotar(cwd, 'origenes', dichos).codigo, 0);

  /** En una compu ocupada lee unos cuantos papeles cada vez, y sigue con los demás. */
  const todos = () => {
    // The fifth try returns whatever there is, so a reader that never finishes makes the
    // comparison fail instead of looping forever.
    for (let n = 1; ; n++) {
      const { papeles } = visor().evidencia.semaforo ?? { papeles: [] };
      if (papeles.length === 4 || n === 5) return papeles;
    }
  };
  const leidos = () =>
    todos().map(
      // biome-ignore lint/suspicious/noExplicitAny: lo que contesta el programa
      ({ papel, nivel, pide_mas, se_supuso, fuentes }: any) => [
        `${papel} ${nivel}${pide_mas ? ', pide más' : ''}${se_supuso.length > 0 ? ', se supuso' : ''}`,
        // biome-ignore lint/suspicious/noExplicitAny: lo que contesta el programa
        ...fuentes.map((una: any) => `${una.nombre} ${una.cuenta ? una.nivel : 'no cuenta'}`),
      ],
    );
  // Nobody said where Vale.jpg came from, hence “se supuso”. Hoja.pdf has the same origin as
  // Estado.pdf but holds an image, which lowers it from media to debil. The paper answers a risk
  // and is weak, so it asks for more.
  const dos = ['Dos debil, pide más, se supuso', 'Vale.jpg debil', 'Hoja.pdf debil'];
  const demas = [
    // De dos que se llaman igual no se sabe cuál leyó.
    ['Tres debil', 'Balanza vieja.xlsx no cuenta', 'Carta.pdf debil', 'Carta.pdf no cuenta'],
    // Lo que comprueba es justo el año pasado.
    ['Saldos iniciales debil, se supuso', 'Balanza vieja.xlsx debil'],
    ['Uno fuerte', 'Confirmación.pdf fuerte', 'Estado.pdf media', 'Balanza vieja.xlsx no cuenta'],
  ];
  // Perdido.xlsx is cited but no mirror holds it, so it appears without counting and does not
  // spoil the rest of the paper.
  assert.deepEqual(leidos(), [[...dos, 'Perdido.xlsx no cuenta'], ...demas]);
  // Llega lo que faltaba: el papel es el mismo y su fuente ya está.
  copia('cliente/Perdido.xlsx');
  dejar(join(cwd, 'copias/cliente/_control/estado.json'), {});
  // Perdido.xlsx now counts although the workbook was not touched, so a reading made while a
  // source was absent must not be kept as final.
  assert.deepEqual(leidos(), [[...dos, 'Perdido.xlsx debil'], ...demas]);
});

test('lo que se dice de un documento no sube la evidencia de un papel ya aprobado hasta que alguien lo confirma', () => {
  const { cwd, copia, visor } = auditoria([
    ['Uno', 'revisado', ['Balanza.pdf']],
    ['Dos', 'listo', ['Estado.pdf']],
  ]);
  copia('cliente/Balanza.pdf', '%PDF /Font');
  copia('cliente/Estado.pdf', '%PDF /Font');
  // Says the same origin of both documents in one call. What comes back maps the documents that
  // need a person's answer to the question opened for them; an empty map means it took effect at
  // once.
  const decir = (viene: string) => {
    const codigo = `
import sys
from pathlib import Path
from firma.evidencia import decir
print(decir.anotar(Path("."), "2026", [(f"cliente/{uno}.pdf", sys.argv[1], None) for uno in ("Balanza", "Estado")]))`;
    return python(['-c', codigo, viene], { cwd }).salida.trim();
  };
  // Sorted, because the comparison is about levels and not about the order in which the viewer
  // lists the papers.
  const niveles = () =>
    visor()
      .evidencia.semaforo.papeles.map((uno: Record<string, string>) => `${uno.papel} ${uno.nivel}`)
      .sort();
  assert.equal(decir('tercero_por_la_empresa'), "{'cliente/Balanza.pdf': 'Q1'}");
  // “Dos” is not approved and rises immediately. “Uno” is approved, so it stays at debil until Q1
  // is answered.
  assert.deepEqual(niveles(), ['Dos media', 'Uno debil']);
  const asi = ['contestar', '--id=Q1', '--eleccion=asi', '--quien=Ana'];
  assert.equal(programa('preguntas.py', asi, { cwd }).falla, null);
  assert.deepEqual(niveles(), ['Dos media', 'Uno media']);
  // Para decir que vale menos no hace falta.
  assert.equal(decir('empresa'), '{}');
  assert.deepEqual(niveles(), ['Dos debil', 'Uno debil']);
});

test('del archivo que cambió, o que llegó corregido con otro nombre, se sabe qué papeles lo citan, también en las demás compus', () => {
  const { cwd, copia } = auditoria([
    ['Uno', 'listo', ['Enero/Balanza.xlsx']],
    ['Dos', 'listo', ['Otra/Balanza.xlsx']],
  ]);
  copia('cliente/Enero/Balanza.xlsx');
  copia('cliente/Otra/Balanza.xlsx', 'y');
  // The other computer's paper cites “Balanza.xlsx” twice, and must be named once. “Dos” moves to
  // a new run that corrects the old one, so its sources have to be found through the run it
  // corrects.
  const codigo = `
from pathlib import Path
from equipo.entre_compus import papeles
fuentes = [{"archivo": "Balanza.xlsx"}, {"archivo": "Balanza.xlsx"}]
papeles.las_demas = lambda *_: [{"persona": "Ana", "papeles": [{"rubro": "6", "nombre": "Tres", "fuentes": fuentes}]}]
from expediente import avance
from firma.evidencia.citado import quien_usa
from papeles.hechura import corridas
# Llega mientras se le corrige otra cosa.
with avance.cambiar(Path("."), "2026") as del_ano:
    dos = avance.buscar(del_ano, "500", "Dos")
    corridas.anotar(Path("."), "otra", corrige={"de": dos["corrida"]})
    dos.update(estado="elaborando", corrida="otra")
print(quien_usa(Path("."), "2026", "cliente", {"Otra/Balanza.xlsx": False})["Otra/Balanza.xlsx"])
nuevos = ["Balanza (2) corregida.xlsx", "Balanza de bancos.xlsx", "Balanza octubre.xlsx"]
print([len(suyos) for suyos in quien_usa(Path("."), "2026", "cliente", dict.fromkeys(nuevos, True)).values()])`;
  const { salida } = python(['-c', codigo], { cwd });
  // “Uno” is absent from the first list because it cites Enero/Balanza.xlsx, not
  // Otra/Balanza.xlsx. For names that just arrived, “Balanza (2) corregida” reaches the 3 papers,
  // while “de bancos” and “octubre” are taken as different documents and reach 0.
  assert.equal(salida.trim(), "['“Dos” (500)', '“Tres” (6, en la compu de Ana)']\n[3, 0, 0]");
});

test('de los papeles que hizo otra compu se dice que ahí se ve su evidencia', () => {
  // Each argument holds the states of “Dos” and “Tres” on the other computer, as in “revisado
  // elaborando”. The answers are joined with a bar so that an empty one survives the split.
  const codigo = `
import sys
from datetime import date
from pathlib import Path
from equipo.entre_compus import papeles
from firma.caso import Caso
from firma.evidencia import ver
def dice(*estados):
    suyos = [{"rubro": "500", "nombre": nombre, "estado": estado} for nombre, estado in zip(("Dos", "Tres"), estados)]
    papeles.las_demas = lambda *_: [{"persona": "Ana", "papeles": suyos}, {"persona": "Luis", "papeles": []}]
    return ver(Caso(Path("."), "2026", date.today(), abre=True)).datos["semaforo"]["de_otras"]
print(*(dice(*estados.split()) for estados in sys.argv[1:]), sep="|")`;
  // En la del socio, que no ha hecho ninguno, también.
  const dicen = (suyo: string, ...estados: string[]) => {
    const { cwd } = auditoria([
      ['Uno', suyo, []],
      ['Dos', 'pendiente', []],
      ['Tres', 'pendiente', []],
    ]);
    return python(['-c', codigo, ...estados], { cwd })
      .salida.trim()
      .split('|');
  };
  const falta = 'Falta el papel que se hizo en la compu de Ana: ahí se ve lo suyo.';
  // Papers still being made or corrected over there are not announced, so the three cases name
  // none, one and two.
  assert.deepEqual(
    dicen('listo', 'elaborando por_corregir', 'revisado elaborando', 'revisado listo'),
    ['', falta, 'Faltan los 2 papeles que se hicieron en la compu de Ana: ahí se ve lo suyo.'],
  );
  assert.deepEqual(dicen('pendiente', 'revisado elaborando'), [falta]);
});

test('ni el documento que llegó mejor, ni un registro dañado, ni un libro que un momento no se abrió dejan débil a un papel', () => {
  const { cwd, copia, visor } = auditoria([['Uno', 'listo', ['Estado.pdf']]]);
  // Optional chaining turns a missing reading into undefined, so “not known yet” can be told apart
  // from “debil”. The third value says whether signing is blocked because of the evidence.
  const como = (): unknown[] => {
    const { evidencia, antes_de_firmar: antes } = visor();
    const [papel] = evidencia?.semaforo?.papeles ?? [];
    return [papel?.fuentes[0].forma, papel?.nivel, /evidencia y los riesgos/.test(antes.impide)];
  };
  const entrega = join(cwd, 'entregas/500/Uno (AGENTE).xlsx');
  const suyo = readFileSync(entrega);
  // Setting the modification time by hand lets a test change the content while the date stays the
  // same, or the reverse.
  const poner = (dicho: Buffer, fecha: number) => {
    writeFileSync(entrega, dicho);
    utimesSync(entrega, fecha, fecha);
  };
  copia('cliente/Estado.pdf', '%PDF /Image');
  assert.equal(anotar(cwd, 'origenes', [['cliente/Estado.pdf', 'tercero', null]]).codigo, 0);
  // Zeros of the same length and with the same date: judged by size and time, this file equals the
  // good one put back next. If the failed reading were remembered, the paper would stay without a
  // level after the workbook opens again.
  poner(Buffer.alloc(suyo.length), 1);
  assert.deepEqual(como(), [undefined, undefined, false]);
  poner(suyo, 1);
  assert.deepEqual(como(), ['copia', 'media', false]);
  // El cliente lo cambió por su original, y el papel se hizo otra vez.
  copia('cliente/Estado.pdf', '%PDF /Font');
  // The same bytes with a later date count as a paper made again, so the source is judged by the
  // original that is now in the mirror.
  poner(suyo, 2);
  assert.deepEqual(como(), ['original', 'fuerte', false]);

  assert.equal(anotar(cwd, 'origenes', [['cliente/Otro.pdf', 'empresa', null]]).codigo, 0);
  const registro = join(cwd, '_control/semaforo.json');
  writeFileSync(registro, '{"ver');
  // A truncated record must not lower the level, and neither must its absence, tried next: in both
  // cases the paper keeps “original” and “fuerte”.
  assert.deepEqual(como(), ['original', 'fuerte', false]);
  rmSync(registro);
  assert.deepEqual(como(), ['original', 'fuerte', false]);
});

test('la matriz de riesgos dice lo fuerte de la evidencia también en la compu que no hizo el papel', () => {
  // The paper is done in the second engagement and still pending in the first, where the risk is
  // noted, so the strength in the matrix has to come from the other side.
  const [aqui, alla] = [
    auditoria([['Uno', 'pendiente', []]]),
    auditoria([['Uno', 'listo', ['Estado.pdf']]]),
  ];
  alla.copia('cliente/Estado.pdf', '/Font');
  anotar(aqui.cwd, 'riesgos', { riesgo: 'Que falte', papeles: [{ rubro: '500', papel: 'Uno' }] });
  const matriz = conLoDeOtra(
    aqui.cwd,
    alla.cwd,
    'dichos["evidencia"].datos["riesgos"]["markdown"]',
  );
  assert.match(matriz, /“Uno” \(sin aprobar, evidencia débil\)/);
  // Si allá no se puede saber, lo demás que deja llega igual.
  mkdirSync(join(alla.cwd, '_control', 'semaforo.json'));
  assert.equal(conLoDeOtra(aqui.cwd, alla.cwd, 'caso.papeles_de_todas[0]["estado"]'), 'listo');
});

test('lo que se sella dice lo fuerte de cada papel, por ocupada que esté la compu', () => {
  const { cwd } = auditoria([['Uno', 'listo', ['Estado.pdf']]]);
  // With HASTA at -1, ver returns no reading when abre is false and still returns one when it is
  // true. That pair shows that abre overrides the limit.
  const codigo = `
from datetime import date
from pathlib import Path
from firma.caso import Caso
from firma.evidencia import citado, ver
citado.HASTA = -1
print([bool(ver(Caso(Path("."), "2026", date.today(), abre=abre)).datos["semaforo"]) for abre in (False, True)])`;
  assert.equal(python(['-c', codigo], { cwd }).salida.trim(), '[False, True]');
});

test('de una factura que está en el SAT se sabe de quién es y si sigue vigente, diga lo que diga quien la abrió', () => {
  const { cwd, copia, visor } = auditoria([
    ['Compras', 'listo', ['Buena.xml', 'Cancelada.xml', 'Nuestra.xml', 'Otra.xml']],
  ]);
  const folio = (n: number) => `0000000${n}-0000-0000-0000-000000000000`;
  // The position links each invoice to its row in the download: 0 to 2 have one, and 3, “Otra”,
  // has none.
  for (const [n, nombre] of ['Buena', 'Cancelada', 'Nuestra', 'Otra'].entries())
    copia(
      `cliente/${nombre}.xml`,
      `<Comprobante><Complemento><TimbreFiscalDigital UUID="${folio(n)}"/></Complemento></Comprobante>`,
    );
  const sat = `${cwd} (espejos)/2026/sat`;
  const parte = (lado: string) => ({ lado, desde: '2026-01-01', archivos: [`${lado}.jsonl`] });
  // The company is AAA. It is the receiver in the “recibidos” rows and the issuer in the
  // “emitidos” ones, which is how the origin of an invoice is decided.
  dejar(`${sat}/bajada.json`, { rfc: 'AAA', partes: [parte('recibidos'), parte('emitidos')] });
  // The rows are read by position, with the folio first and the validity last, so the empty fields
  // cannot be dropped.
  const uno = (n: number, vigente: boolean, emisor = 'X', receptor = 'AAA') =>
    JSON.stringify([folio(n), emisor, '', receptor, '', '', '', 1, vigente]);
  dejar(`${sat}/datos/recibidos.jsonl`, `${uno(0, true)}\n${uno(1, false)}\n`);
  dejar(`${sat}/datos/emitidos.jsonl`, `${uno(2, true, 'AAA', 'Y')}\n`);
  // Says on purpose that “Buena” comes from the company; the result below must still read “De un
  // tercero”, because the download outweighs what was said.
  assert.equal(anotar(cwd, 'origenes', [['cliente/Buena.xml', 'empresa', null]]).codigo, 0);
  const [papel] = visor().evidencia.semaforo.papeles;
  // One text for each outcome: found and valid, found but cancelled, issued by the company itself,
  // and not found. The last falls back on a supposition, and the cancelled one does not count as
  // obtained by the auditor.
  assert.deepEqual(
    papel.fuentes.map((una: { texto: string }) => una.texto),
    [
      'De un tercero, original, obtenida por el auditor (comprobada en lo que bajó del SAT).',
      'De un tercero, original, entregada por la empresa. El SAT la tiene cancelada.',
      'De la empresa, original, obtenida por el auditor (comprobada en lo que bajó del SAT).',
      'De la empresa (se supone), original, entregada por la empresa.',
    ],
  );
  // Quien aprobó el papel quizá no lo sabía: se lee antes de fechar, en cualquier compu.
  const otra = auditoria([['Compras', 'pendiente', []]]);
  const pregunta = '__import__("firma.por_preguntar").por_preguntar.dicho(caso, caso.hoy)';
  // Here “Compras” is pending and has no sources of its own, so the question can come up solely
  // from what the other engagement knows.
  assert.match(
    conLoDeOtra(otra.cwd, cwd, pregunta),
    /El SAT tiene cancelada “Cancelada\.xml”, que cita “Compras” \(NIA 500/,
  );
  // Del que salió del alcance ya no se pregunta, aunque allá todavía no se sepa.
  const sinEse = auditoria([['Ventas', 'pendiente', []]]);
  assert.doesNotMatch(conLoDeOtra(sinEse.cwd, cwd, pregunta), /cancelada/);
});

test('ya con papeles entregados, un riesgo significativo deja de serlo sólo si lo aceptó una persona', () => {
  const { cwd, visor } = auditoria([
    ['Uno', 'listo', []],
    ['Dos', 'pendiente', []],
  ]);
  const papeles = (...nombres: string[]) => nombres.map(papel => ({ rubro: '500', papel }));
  // The answer is the id of the risk when the change was accepted, or the text of the refusal.
  const dice = (dado: object) => anotar(cwd, 'riesgos', dado).salida.trim();
  const suyo = { riesgo: 'Que falte', significativo: true, papeles: papeles('Uno') };
  assert.equal(dice(suyo), 'R1');
  assert.equal(dice({ id: 'RN1', papeles: papeles('Uno', 'Dos') }), 'RN1');
  // Four ways of weakening a risk: dropping the mark by id, dropping it by name under a different
  // id and with other capitals, leaving out a delivered paper, and withdrawing the risk
  // altogether.
  const quitan = [
    { id: 'R1', significativo: false },
    { id: 'R7', riesgo: 'que falte', significativo: false },
    { id: 'RN1', papeles: papeles('Dos') },
    { id: 'R1', ya_no: 'Se vendió la bodega.' },
  ];
  for (const uno of quitan) assert.match(dice(uno), /lo decide una persona/);
  // Leaving “Uno” out of RN1 is refused with its name, so the caller learns which papers have to
  // be repeated in the list.
  assert.match(dice(quitan[2]!), /di también los que ya lo prueban: “Uno” \(500\)/);
  // Tampoco mientras el único entregado se hace otra vez.
  const avance = join(cwd, '_control', 'avance.json');
  // The original text is kept to put it back afterwards; otherwise the later steps would run with
  // “Uno” half done.
  const habia = readFileSync(avance, 'utf8');
  mkdirSync(join(cwd, 'entregas/500 UNO/2026'), { recursive: true });
  writeFileSync(join(cwd, 'entregas/500 UNO/2026/Uno.xlsx'), '');
  // “Uno” is the one paper marked “listo”, so this replace touches it alone. Its workbook, left on
  // disk just above, still counts as delivered.
  writeFileSync(avance, habia.replace('"listo"', '"elaborando"'));
  assert.match(dice(quitan[0]!), /lo decide una persona/);
  writeFileSync(avance, habia);
  // Agregarle sí, y lo que no es significativo se cambia como antes.
  assert.equal(dice({ id: 'R1', papeles: papeles('Dos', 'Uno') }), 'R1');
  assert.equal(dice({ riesgo: 'Otro', papeles: papeles('Uno') }), 'R2');
  assert.equal(dice({ id: 'R2', papeles: [] }), 'R2');
  const sinPapel = () => visor().antes_de_firmar.mas.some((una: string) => /“Otro”/.test(una));
  assert.equal(sinPapel(), true);
  // Withdrawing keeps the number. Noting “Otro” again brings back R2 instead of opening R3, and
  // the request for a paper that proves it returns as well.
  assert.equal(dice({ id: 'R2', ya_no: 'Era de otra empresa.' }), 'R2');
  assert.equal(sinPapel(), false, 'ya no se pide quién lo pruebe');
  assert.equal(dice({ riesgo: 'Otro' }), 'R2');
  assert.equal(sinPapel(), true, 'sí era');
  const choca = {
    tipo: 'alcance',
    por_que: 'Es significativo.',
    fuente: 'La matriz',
    quien: 'Ana',
  };
  const fundamento = { fuente: 'Acta.pdf', dice: 'El inventario se vendió completo en marzo.' };
  // Records what a person accepted as a correction; que is the exact sentence, and it decides what
  // the acceptance allows.
  const acepta = (que: string) => {
    const entrada = { origen: 'papel', que, ...choca, fundamento };
    assert.equal(programa('correcciones.py', ['nueva', '--desde=-'], { cwd, entrada }).falla, null);
  };
  // Quien aceptó otra cosa que sólo lo nombra no decidió eso.
  acepta('La cifra de R1 va en pesos');
  // The refusal quotes the sentence that a person has to accept. Taking it from there keeps the
  // test tied to the program's own wording.
  const [, conEstas] = /con estas palabras: “(.*)”/.exec(dice(quitan[0]!))!;
  assert.match(conEstas!, /^R1 ya no es significativo.*Que falte$/);
  // The required sentence inside a longer one is not enough: it has to be accepted by itself.
  acepta(`Las cifras van en pesos. ${conEstas}`);
  assert.match(dice(quitan[0]!), /lo decide una persona/);
  // Con otro nombre, quien lo decide lee también el que tenía.
  dice({ id: 'R1', riesgo: 'Redondear' });
  assert.match(dice(quitan[0]!), /: Redondear \(se anotó como “que falte”\)”/);
  // The name goes back first, because the sentence captured earlier ends in “Que falte” and would
  // not match a renamed risk.
  dice({ id: 'R1', riesgo: 'Que falte' });
  acepta(conEstas!);
  assert.equal(dice(quitan[0]!), 'R1');
  // The acceptance was for R1, so the change to RN1 is still refused.
  assert.match(dice(quitan[2]!), /lo decide una persona/);
});

test('un riesgo que dicen el alcance y la matriz es uno, con su afirmación y los papeles de los dos', () => {
  const { cwd, visor } = auditoria([
    ['Uno', 'listo', [], { riesgo: 'Que falte dinero' }],
    ['Dos', 'listo', []],
  ]);
  const papeles = [{ rubro: '500', papel: 'Dos' }];
  // Differs from the risk in the progress record just by its capitals, so both must be treated as
  // the same one.
  const otraVez = { riesgo: 'que falte DINERO', afirmacion: 'existencia', papeles };
  assert.equal(anotar(cwd, 'riesgos', otraVez).codigo, 0);
  const suyos = visor()
    .evidencia.riesgos.riesgos.filter((uno: { id: string }) => !uno.id.startsWith('RN'))
    // biome-ignore lint/suspicious/noExplicitAny: lo que contesta el programa
    .map((uno: any) => [uno.afirmacion, uno.significativo, uno.respuesta.map((p: any) => p.papel)]);
  // The note says nothing about significance, yet the merged risk is significant: that part comes
  // from the scope and the assertion from the matrix. The papers are joined, “Uno” and then “Dos”.
  assert.deepEqual(suyos, [['existencia', true, ['Uno', 'Dos']]]);
  // Y así se hacen, y se cuidan, los dos; en la planeación y al revisar su calidad también cuenta uno.
  assert.equal(anotar(cwd, 'riesgos', { ...otraVez, significativo: true }).codigo, 0);
  // Each paper keeps the wording of the place where its risk was noted, while the planning lists
  // one. The slice skips the risks that come from the standard, which are placed first.
  const { salida } = python(
    [
      '-c',
      `import json
from pathlib import Path
from expediente import avance, planeacion, riesgos
suyos = riesgos.de_cada_papel(Path.cwd(), "2026", avance.leer(Path.cwd(), "2026")).values()
print(json.dumps([[*suyos], planeacion.como_esta(Path.cwd(), "2026")["riesgos"][len(riesgos.DE_LA_NORMA):]]))`,
    ],
    { cwd },
  );
  assert.deepEqual(JSON.parse(salida), [
    ['Que falte dinero', 'que falte DINERO'],
    ['Que falte dinero'],
  ]);
});

test('lo que proponen las pólizas ya está en la matriz sólo si un riesgo nombra esa cuenta, no si lleva sus letras', () => {
  const { cwd, visor } = auditoria([['Uno', 'listo', []]]);
  // “efectiva” contains the letters of IVA without naming that account, whereas 1105 appears as a
  // number of its own. Hence 2130 stays “propuesto” and 1105 is “ya_nombrado”.
  for (const riesgo of [
    'Que la tasa efectiva no cuadre',
    'Que el saldo de 1105, de anticipos, no exista',
  ])
    assert.equal(anotar(cwd, 'riesgos', { riesgo }).codigo, 0);
  const una = { aseveracion: 'corte', polizas: 1, puntaje_max: 70, importe: 1 };
  const indicios = ['2130 IVA', '1105 Anticipos a proveedores'].map(dicha => {
    // The first word is the account and the rest its name: “1105 Anticipos a proveedores” gives
    // “1105” and “Anticipos a proveedores”.
    const [cuenta, ...nombre] = dicha.split(' ');
    return {
      ...una,
      clave: `${cuenta}|corte`,
      cuenta,
      nombre: nombre.join(' '),
      propuesta: 'Que se registre tarde',
      senales: ['sin descripción'],
      ejemplos: [{ poliza: 'Dr 1', puntaje: 70, por_que: '70 de 100' }],
    };
  });
  const hecho = { de: [], poblacion: 9, altas: 2, umbral: 40, indicios };
  dejar(join(cwd, '_control/puntaje_polizas.json'), { version: 1, ejercicios: { 2026: hecho } });
  assert.deepEqual(
    visor().evidencia.riesgos.indicios.indicios.map((uno: { estado: string }) => uno.estado),
    ['propuesto', 'ya_nombrado'],
  );
});

test('un riesgo se concluye con sus papeles aprobados, con el sello de quien lo escribe', () => {
  const { cwd, visor } = auditoria([
    ['Uno', 'revisado', []],
    ['Dos', 'listo', []],
  ]);
  const papeles = (...nombres: string[]) => nombres.map(papel => ({ rubro: '500', papel }));
  assert.match(
    anotar(cwd, 'riesgos', { riesgo: 'Que falte', papeles: papeles('Uno', 'Dos') }).salida,
    /^R1$/m,
  );
  // El mismo, dicho otra vez, no se repite; uno de la norma sólo dice sus papeles.
  assert.match(
    anotar(cwd, 'riesgos', { riesgo: 'que  FALTE', afirmacion: 'corte' }).salida,
    /^R1$/m,
  );
  assert.match(anotar(cwd, 'riesgos', { id: 'RN2', papeles: papeles('Uno') }).salida, /^RN2$/m);
  // There is no paper “Tres” in this engagement, so the note is refused and “Otro” does not enter
  // the matrix, as the next comparison confirms.
  assert.notEqual(anotar(cwd, 'riesgos', { riesgo: 'Otro', papeles: papeles('Tres') }).codigo, 0);

  const como = () =>
    Object.fromEntries(
      // biome-ignore lint/suspicious/noExplicitAny: lo que contesta el programa
      visor().evidencia.riesgos.riesgos.map((uno: any) => [uno.id, `${uno.estado} ${uno.cambio}`]),
    );
  // RN1 has no papers; RN2 rests on “Uno”, which is approved, and lacks just the conclusion; R1
  // also needs “Dos”, still unapproved, and so remains in progress.
  const antes = { RN1: 'sin_respuesta false', RN2: 'sin_conclusion false', R1: 'en_curso false' };
  assert.deepEqual(como(), antes);
  // vio carries the fingerprint of what the person had in view. Left empty, as in the first calls,
  // it is not compared.
  const concluir = (id: string, mas = {}, vio = '') =>
    programa(
      'riesgos.py',
      [
        'concluir',
        `--id=${id}`,
        '--conclusion=- Se probó todo, sin diferencias.',
        '--quien=Ana',
        `--vio=${vio}`,
      ],
      { cwd, ...mas },
    ).falla;
  // Quien concluye ve que ahí hay un posible fraude que nadie ha decidido.
  const indicio = { id: 'P3', ejercicio: '2026', estado: 'abierta', titulo: 'Facturas sin obra' };
  // The open question hangs from “Uno”, so it shows in the risks which that paper proves, RN2 and
  // R1, and not in RN1.
  const pendientes = [{ ...indicio, indicio: { de: 'las pólizas' }, rubro: '500', papel: 'Uno' }];
  dejar(join(cwd, '_control/pendientes.json'), { version: 1, materialidades: {}, pendientes });
  const dice = verEvidencia(visor(), { cerrado: false })!.riesgos!.filas.map(
    ({ id, renglones }) => [id, Object.fromEntries(renglones)['Posible fraude sin decidir']],
  );
  const fraude = '“Facturas sin obra” (P3).';
  assert.deepEqual(Object.fromEntries(dice), { RN1: undefined, RN2: fraude, R1: fraude });

  assert.match(concluir('R1')!, /falta “Dos”/);
  assert.match(concluir('RN1')!, /Ningún papel/);
  assert.match(concluir('RN2', { entorno: { VAREMO_VEDADO: '{}' } })!, /una persona/);
  // Ni con unos papeles que no son los que tuvo a la vista: aquí, cuando todavía no tenía ninguno.
  const lasHuellas = () =>
    Object.fromEntries(
      // biome-ignore lint/suspicious/noExplicitAny: lo que contesta el programa
      visor().evidencia.riesgos.riesgos.map((uno: any) => [uno.id, uno.huella]),
    );
  const huellas = lasHuellas();
  // RN1's fingerprint stands for a view without papers, which does not match what RN2 has now.
  assert.match(concluir('RN2', {}, huellas.RN1)!, /cambió mientras escribías/);
  assert.equal(concluir('RN2', {}, huellas.RN2), null);
  // Concluding changes the fingerprint: the one that worked a moment ago is now stale, so a second
  // person cannot overwrite a conclusion without having read it.
  assert.match(concluir('RN2', {}, huellas.RN2)!, /ya lo concluyó Ana/);
  assert.equal(concluir('RN2', {}, lasHuellas().RN2), null, 'la corrige quien la leyó');
  assert.deepEqual(como(), { ...antes, RN2: 'concluido false' });

  // Lo que nadie selló no cuenta, y lo sellado cuenta como se escribió.
  const registro = join(cwd, '_control/riesgos.json');
  const dicho = JSON.parse(readFileSync(registro, 'utf8'));
  const { conclusiones } = dicho.ejercicios[2026];
  // R1 receives a copy of a valid conclusion with another text, and RN2's own text is altered in
  // the file. The viewer must ignore the first and show the second as it was sealed.
  conclusiones.R1 = { ...conclusiones.RN2, texto: 'Nadie escribió esto en ningún lado.' };
  conclusiones.RN2.texto = 'Está todo mal, y nadie lo dijo así.';
  dejar(registro, dicho);
  const { riesgos, markdown } = visor().evidencia.riesgos;
  assert.equal(riesgos.at(-1).conclusion.texto, '- Se probó todo, sin diferencias.');
  assert.doesNotMatch(markdown, /Nadie escribió/);
  assert.deepEqual(como(), { ...antes, RN2: 'concluido false' });

  // Tampoco sigue concluido el que ya dice otra cosa, o el que resultó significativo.
  const otro = { riesgo: 'Que falten gastos de diciembre', papeles: papeles('Uno') };
  assert.match(anotar(cwd, 'riesgos', otro).salida, /^R2$/m);
  // Each turn concludes R2 and then changes something, first its name and then its significance.
  // Concluding again clears the change mark, so the second turn starts from “concluido false”.
  for (const cambio of [{ riesgo: 'Que haya gastos simulados' }, { significativo: true }]) {
    assert.equal(concluir('R2'), null);
    assert.equal(como().R2, 'concluido false');
    assert.equal(anotar(cwd, 'riesgos', { id: 'R2', ...cambio }).codigo, 0);
    assert.equal(como().R2, 'sin_conclusion true');
  }
  assert.match(visor().evidencia.riesgos.markdown, /El riesgo cambió después de la conclusión/);

  // Con otro papel que lo prueba, hay que volver a ver lo que se concluyó.
  assert.equal(anotar(cwd, 'riesgos', { id: 'RN2', papeles: papeles('Uno', 'Dos') }).codigo, 0);
  // “Dos” is not approved, so RN2 goes back to “en_curso”; true records that its conclusion came
  // before this change.
  assert.equal(como().RN2, 'en_curso true');
  assert.equal(
    programa('riesgos.py', ['markdown', '--docx', join(cwd, 'a.docx')], { cwd }).falla,
    null,
  );
  // A docx is a ZIP archive, and those begin with the letters PK.
  assert.equal(readFileSync(join(cwd, 'a.docx')).subarray(0, 2).toString(), 'PK');
  // Y si ya ninguno lo prueba, es un hueco.
  const hoy = JSON.parse(readFileSync(registro, 'utf8'));
  // The list is emptied directly in the file. The old conclusion does not hide the gap: the state
  // returns to “sin_respuesta” and the change mark stays.
  hoy.ejercicios[2026].cubren.RN2 = [];
  dejar(registro, hoy);
  assert.equal(como().RN2, 'sin_respuesta true');
});

test('de un documento apartado se dice qué papel lo cita, y quién lo halló', () => {
  const { cwd, copia, visor } = auditoria([['Uno', 'listo', ['Estado.pdf', 'Contrato.pdf']]]);
  // Three cases: “Estado” is cited and carries lo_dejan, “Contrato” is cited without it, and
  // “Poder” is cited by no paper.
  const documentos = ['Estado', 'Contrato', 'Poder'].map((nombre, n) => {
    copia(`cliente/${nombre}.pdf`, nombre);
    return {
      id: `D${n + 1}`,
      nombre: `${nombre}.pdf`,
      archivo: `${cwd} (espejos)/2026/cliente/archivos/${nombre}.pdf`,
      estado: 'apartado',
      ejercicio: '2026',
      pendiente: `P${n + 1}`,
      ...(n === 0 && { lo_dejan: [] }),
    };
  });
  dejar(join(cwd, '_control/sospechosos.json'), { version: 1, documentos });
  // “Estado” was noted first but is told last, after the two that were set aside. Its lo_dejan,
  // even as an empty list, changes the wording to say that whoever opened it found it.
  const { mas }: { mas: string[] } = visor().antes_de_firmar;
  assert.match(
    mas.join('\n'),
    /“Contrato\.pdf” \(P2; Varemo lo apartó y lo cita “Uno”\); “Poder\.pdf” \(P3; Varemo lo apartó y ningún papel lo usó\); y “Estado\.pdf” \(P1; lo encontró quien lo abrió, y lo cita “Uno”\)/,
  );
});
