/*
 * Checks how raw question records become chat cards and ficha entries, which sources may be
 * opened, and when the ficha header is checked again. The pure readers get records and a fixed
 * "now" as arguments, so their results do not depend on the day of the run. The other tests write
 * JSON with `dejar` into one temporary folder and let the real code read it back, with stubs
 * standing in only for what would open a document or launch a program. Each test that writes keeps
 * to its own subfolders, so they do not disturb one another.
 */
import assert from 'node:assert/strict';
import { mkdirSync, symlinkSync, writeFileSync } from 'node:fs';
import { dirname, join, relative } from 'node:path';
import { test } from 'node:test';
import { comoSeLee } from '../../../asistente/chat/comun/bloques.ts';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import { nuevaVuelta } from '../../../cimientos/panel/principal/fuentes.ts';
import { botonesDe, detallesDe, renglonesDe } from '../comun/palabras.ts';
import { clavesDeLasTarjetas, crearTarjetas } from './crear.ts';
import { crearEncabezado } from './encabezado.ts';
import { crudas, entraron, paraElChat, tarjetaDe } from './leer.ts';

const casa = carpetaPasajera();
/**
 * `map` returns a plain `string[]`; the cast restores the fixed length of three, so no name is
 * typed as possibly undefined under strict index checks.
 */
const [trabajo, espejo, cliente] = ['trabajo', 'espejo', 'cliente'].map(c => join(casa, c)) as [
  string,
  string,
  string,
];
/**
 * Strings are written untouched, which lets a test leave broken JSON on disk; any other value is
 * serialized. Returning the path allows the call to sit inside a table of cases.
 */
const dejar = (ruta: string, dice: unknown = 'x') => {
  mkdirSync(dirname(ruta), { recursive: true });
  writeFileSync(ruta, typeof dice === 'string' ? dice : JSON.stringify(dice));
  return ruta;
};

test('llegan las que esperan y las que se acaban de cerrar; de la fuente, su nombre y no su ruta', () => {
  const ahora = Date.parse('2026-05-02T12:00:00Z');
  const cerrada = (t: string, como = 'respuesta') => ({ estado: 'contestada', [como]: { t } });
  // Against noon on May 2, Q2 closed 23 hours ago and stays, while Q3 closed 25 hours ago and
  // goes. Q5 has no closing record, so its date parses to NaN, the comparison is false and it is
  // dropped. `q9` and `null` never get past `crudas`. Q8 sits loose under `2026/cliente/archivos`,
  // so it is described by whose folder it is and not as "archivos".
  const preguntas = [
    { id: 'Q1', estado: 'abierta', fuente: '/casa/Bancos/Estado.pdf' },
    { id: 'Q2', ...cerrada('2026-05-01T13:00:00Z') },
    { id: 'Q3', ...cerrada('2026-05-01T11:00:00Z') },
    { id: 'Q4', ...cerrada('2026-05-02T11:00:00Z', 'retirada') },
    { id: 'Q5', estado: 'contestada' },
    { id: 'Q6', estado: 'con_el_juez' },
    { id: 'Q7', estado: 'por_corregir', fuente: 'https://www.sat.gob.mx/normas/art-5' },
    { id: 'Q8', estado: 'abierta', fuente: '/v/Añil (espejos)/2026/cliente/archivos/Balanza.xlsx' },
    { id: 'q9', estado: 'abierta' },
    null,
  ];
  const vistas = paraElChat(crudas({ preguntas }), ahora);
  assert.deepEqual(
    vistas.map(t => [t.id, t.fuente, t.fuenteDe]),
    [
      ['Q1', 'Estado.pdf', 'Bancos'],
      ['Q2', null, null],
      ['Q4', null, null],
      ['Q7', 'art-5', 'sat.gob.mx'],
      ['Q8', 'Balanza.xlsx', 'la carpeta del cliente'],
    ],
  );
});

test('una tarjeta se copia como se lee', () => {
  const pregunta = '**NIA 505 ¶7:** ¿mando la «Carta A» el 2026-11-01?';
  const tarjeta = tarjetaDe({ id: 'Q1', estado: 'abierta', pregunta });
  // Rows hold pieces, hence the double index: second row, first piece. That one string covers the
  // bold marks, the paragraph sign, the quotation marks and the ISO date.
  const copia = renglonesDe(tarjeta, { nia: true }, comoSeLee);
  assert.equal(
    copia[1]![0]!.texto,
    'NIA 505, párrafo 7 (por verificar): ¿mando la “Carta A” el 1 de noviembre de 2026?',
  );
  const respuesta = { quien: 'Ana', t: '2026-10-01T18:00:00Z', eleccion: 'asi', visible: '' };
  const aviso = { tipo: 'aviso', estado: 'contestada', aviso: { tipo: 'norma' }, respuesta };
  // The pattern stops right after the name, so the way the date is written is not pinned here.
  assert.match(
    renglonesDe(tarjetaDe({ id: 'Q2', ...aviso }), {}, comoSeLee).at(-1)![1]!.texto,
    /^ Se quedó con lo que dice la norma: no se aplica \(Ana/,
  );
});

test('con el legajo de su año ya cerrado, lo que choca no invita a platicar lo que no se puede anotar', async () => {
  const aviso = { tipo: 'aviso', estado: 'abierta', correccion: 'C1', aviso: { tipo: 'cifra' } };
  const preguntas = [
    { ...aviso, id: 'Q1', ejercicio: '2025' },
    { ...aviso, id: 'Q2', ejercicio: '2026' },
  ];
  const suya = join(casa, 'cerrada');
  dejar(join(suya, '_control/preguntas.json'), { preguntas });
  // Only 2025 carries a `cerrado` date, so Q1 and Q2 differ in nothing but their year.
  const ejercicios = { 2025: { legajo: { cerrado: '2026-05-01' } }, 2026: {} };
  dejar(join(suya, '_control/avance.json'), { ejercicios });
  // The keys are built with no dependencies at all: reading the questions has to work from the
  // files in the folder alone.
  const claves = clavesDeLasTarjetas({} as Parameters<typeof clavesDeLasTarjetas>[0]);
  const abierta = join(casa, 'abierta');
  // Las de antes no dicen de qué año son.
  dejar(join(abierta, '_control/preguntas.json'), { preguntas: [{ ...aviso, id: 'Q1' }] });
  const vistas = [
    ...(await claves.preguntas(nuevaVuelta(suya, puerta)))!,
    ...(await claves.preguntas(nuevaVuelta(abierta, puerta)))!,
  ];
  // Pairs the labels of the buttons with whether the "Para que entre" detail opens with the notice
  // of the closed year. A card without a year cannot match a closed one, so the last row behaves
  // like the open year.
  const ofrecen = vistas.map(una => [
    botonesDe(una).map(({ rotulo }) => rotulo),
    /^El legajo ya se cerró/.test(new Map(detallesDe(una)).get('Para que entre')!),
  ]);
  assert.deepEqual(ofrecen, [
    [['Así'], true],
    [['Así', 'Platicarlo'], false],
    [['Así', 'Platicarlo'], false],
  ]);
});

test('entró a la ficha lo que alguien confirmó; lo que se quitó se ve una hora', () => {
  const ahora = Date.parse('2026-05-02T12:00:00Z');
  const ficha = { seccion: 5, texto: 'Dos estados' };
  const respuesta = { quien: 'Ana', t: '2026-05-01', eleccion: 'si' };
  const quitada = (t: string) => ({ estado: 'quitada', quitada: { quien: 'Luz', t } });
  // Q6 was removed 59 minutes ago and still shows; Q7, at 61 minutes, does not. Q5 has an empty
  // `por_quitar`, which still counts as a request because only a value that is not a record gives
  // null.
  const preguntas = [
    { tipo: 'ficha', estado: 'contestada', respuesta },
    { tipo: 'ficha', estado: 'contestada', respuesta: { ...respuesta, eleccion: 'no' } },
    { tipo: 'ficha', estado: 'abierta' },
    { tipo: 'ficha', estado: 'confirmada', juez: { dictamen: 'aprueba', t: '2026-05-02' } },
    { tipo: 'agregada', estado: 'agregada', t: '2026-04-01', por_quitar: {} },
    { tipo: 'ficha', respuesta, ...quitada('2026-05-02T11:01:00Z') },
    { tipo: 'ficha', respuesta, ...quitada('2026-05-02T10:59:00Z') },
    // Ya no dice eso: se corrigió como pidió Ana, que no lo confirmó.
    { tipo: 'agregada', estado: 'confirmada', respuesta: { ...respuesta, eleccion: 'corregir' } },
  ].map((una, i) => ({ id: `Q${i + 1}`, ficha, ...una }));
  // The chat keeps closed cards for a day, not an hour, so Q7 is still there and comes last: Q8
  // was answered 36 hours ago. Its name comes from the removal, not from Ana's earlier answer.
  const seQuito = paraElChat(crudas({ preguntas }), ahora).at(-1);
  assert.equal(seQuito?.respuesta?.quien, 'Luz', 'su tarjeta dice quién la quitó');
  // Newest first, comparing the dates as text: "2026-05-02T11:01:00Z" sorts after its own prefix
  // "2026-05-02", which puts Q6 ahead of Q4. A removed entry uses its removal time and has no
  // author.
  assert.deepEqual(
    entraron(crudas({ preguntas }), ahora).map(e => [
      e.id,
      e.quien,
      e.quitada?.quien,
      e.porQuitar !== null,
    ]),
    [
      ['Q6', null, 'Luz', false],
      ['Q4', 'el asistente revisor', undefined, false],
      ['Q1', 'Ana', undefined, false],
      ['Q5', null, undefined, true],
    ],
  );
});

test('una fuente se abre si es un documento o una carpeta del trabajo o de sus copias; nada de fuera ni un programa', async () => {
  dejar(join(trabajo, '_control/alta.json'), {
    ejercicios: { 2025: { espejos: { cliente: espejo } }, 2026: {} },
  });
  dejar(join(trabajo, 'Nota.md'));
  const deFuera = dejar(join(cliente, 'Secreto.pdf'));
  // The link lives inside the work folder but points outside it, so judging by the path's text
  // alone would let it through.
  symlinkSync(deFuera, join(trabajo, 'Liga.pdf'));
  // Each pair is the source as the card has it and what must be opened, null meaning refused. An
  // `.exe` or a `.zip` opens its containing folder instead, and "Norte, S.A. de C.V" is a folder
  // even though its name seems to end in an extension. In the last pair the relative part climbs
  // out with `..`, so moving it onto the current copy must not make it valid.
  const fuentes: [string, string | null][] = [
    ['Nota.md', join(trabajo, 'Nota.md')],
    [dejar(join(espejo, 'Bancos/Estado.pdf')), join(espejo, 'Bancos/Estado.pdf')],
    ['/mnt/c/Estado.pdf', join(espejo, 'Bancos/Estado.pdf')],
    [dejar(join(espejo, 'Bancos/Contrato.pdf.exe')), join(espejo, 'Bancos')],
    [dejar(join(espejo, 'Norte, S.A. de C.V/Todo.zip')), join(espejo, 'Norte, S.A. de C.V')],
    [join(espejo, 'Bancos'), join(espejo, 'Bancos')],
    ['https://www.sat.gob.mx/a', 'https://www.sat.gob.mx/a'],
    ['http://sat.gob.mx/a', null],
    ['../cliente/Secreto.pdf', null],
    ['Liga.pdf', null],
    [deFuera, null],
    // De cuando la auditoría estaba en otro lugar.
    ['/home/ana/Añil (espejos)/2025/cliente/Bancos/Estado.pdf', join(espejo, 'Bancos/Estado.pdf')],
    [`/home/ana/Añil (espejos)/2025/cliente/${relative(espejo, deFuera)}`, null],
  ];
  const preguntas = fuentes.map(([fuente], i) => ({ id: `Q${i}`, estado: 'abierta', fuente }));
  dejar(join(trabajo, '_control/preguntas.json'), { preguntas });
  const abiertos: string[] = [];
  const { abrirFuentePregunta } = crearTarjetas({
    conocida: (una: unknown) => una === trabajo,
    registro: {
      leerAlta: () => puerta.leerJson(join(trabajo, '_control/alta.json')),
      carpetaAlcanzable: (ruta: string) => ruta.replace('/mnt/c', join(espejo, 'Bancos')),
    },
    puerta,
    // `push` returns the new length, at least 1, so the `&&` goes on to yield the ok result.
    abrir: async (ruta: string) => abiertos.push(ruta) && { ok: true },
    escritas: { abrir: async (url: string) => abiertos.push(url) && { ok: true } },
  } as unknown as Parameters<typeof crearTarjetas>[0]);
  for (const [i, [fuente, abre]] of fuentes.entries()) {
    // Emptied in place because both stubs push to this same array.
    abiertos.length = 0;
    const dicho = await abrirFuentePregunta({ trabajo: comoTrabajo(trabajo), id: `Q${i}` });
    assert.deepEqual([abiertos, 'error' in dicho], [abre ? [abre] : [], !abre], fuente);
  }
  assert.ok('error' in (await abrirFuentePregunta({ trabajo: comoTrabajo(cliente), id: 'Q0' })));
  // Su registro se dañó: las tarjetas que se ven son las de antes, y las fuentes también.
  dejar(join(trabajo, '_control/anteriores/preguntas.json'), { preguntas });
  // Cut-off JSON, written as it stands. It has to come after the loop, since it overwrites the
  // record every earlier case reads.
  dejar(join(trabajo, '_control/preguntas.json'), '{"preguntas": [');
  assert.ok('ok' in (await abrirFuentePregunta({ trabajo: comoTrabajo(trabajo), id: 'Q0' })));
});

test('si el encabezado de la ficha no se pudo poner, se intenta otra vez en un rato; ya puesto, no', async t => {
  // Only `Date` is mocked, so ten minutes pass by setting the clock and nothing really waits.
  t.mock.timers.enable({ apis: ['Date'], now: 1e12 });
  let veces = 0;
  const vigilar = crearEncabezado({
    abierta: () => '/a',
    anotar: () => {},
    foto: false,
    corridas: async () => [],
    programa: async () =>
      ++veces === 1 ? { codigo: 1, salida: 'No.' } : { codigo: 0, salida: '{"estado": "puesto"}' },
  });
  // Minute 0 fails and sets the next attempt for minute 10, so minute 1 launches nothing. Minute
  // 11 tries again and succeeds, and from then on the count stays at 2.
  for (const [minuto, van] of [
    [0, 1],
    [1, 1],
    [11, 2],
    [60, 2],
  ] as const) {
    t.mock.timers.setTime(1e12 + minuto * 60_000);
    await vigilar();
    assert.equal(veces, van, `al minuto ${minuto}`);
  }
});
