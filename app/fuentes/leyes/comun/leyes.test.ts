/*
 * Checks the rules about laws and standards without network or disk: when a review is due, how its
 * state is worded, what is kept from an answer, what a book's file name says and which page a
 * citation leads to. The tests are mostly tables of input and expected result, run in a loop.
 * Those that depend on time start from a fixed `AHORA` and from records made by `registro`, where
 * each case changes only what matters to it.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { argumentos, normalizar, toca } from './eleccion.ts';
import { edicionDe, tipoDe } from './libros.ts';
import { paginaLey, paginaNia } from './norma.ts';
import type { RegistroDeLeyes } from './registros.ts';
import { resumir, trasRevisar } from './resumen.ts';
import { estadoCorto, estadoTexto, ocupaTexto, tipoCambioTexto } from './textos.ts';

/**
 * The starting point is a record with laws chosen, all the states and no review yet, which by
 * itself is due for download.
 */
const registro = (cambios: Partial<RegistroDeLeyes> = {}): RegistroDeLeyes => ({
  eleccion: 'fiscal',
  estados: 'todos',
  ultima: null,
  resumen: null,
  ...cambios,
});
/**
 * Months count from zero, so 9 is October: the 23rd at 9:00, local time.
 */
const AHORA = new Date(2026, 9, 23, 9, 0);
/**
 * The hour is local and the result is in UTC, as it is stored, so the expected wording does not
 * depend on the machine's time zone.
 */
const a = (dia: number, hora = 7, minutos = 3) =>
  new Date(2026, 9, dia, hora, minutos).toISOString();

test('se revisan una vez al día; un reloj que estuvo adelantado no las deja sin revisar', () => {
  // At 9:00 on the 23rd, a review from 14:03 the day before is 18 h 57 min old, under the 20
  // hours, and is not due; one from 12:03 is 20 h 57 min old and is. With something missing the
  // limit drops to 3 hours, so 5:03 that morning, 3 h 57 min ago, is already due. The 2031 date
  // gives a negative age, which also counts as due.
  const casos: [Partial<RegistroDeLeyes>, hayBiblioteca: boolean, toca: boolean][] = [
    [{ eleccion: null }, false, false],
    [{}, true, true],
    [{ ultima: a(23) }, false, true],
    [{ ultima: a(22, 14) }, true, false],
    [{ ultima: a(22, 12) }, true, true],
    [{ ultima: a(23, 5), resumen: { faltan: ['LISR'] } }, true, true],
    [{ ultima: a(23, 5), resumen: { sigue: true } }, true, true],
    [{ ultima: '2031-01-01T00:00:00Z' }, true, true],
  ];
  for (const [cambios, hay, debe] of casos)
    assert.equal(toca(registro(cambios), AHORA.getTime(), hay), debe, JSON.stringify(cambios));
  // Lo recién escogido, y el estado de una empresa que se acaba de dar de alta.
  const hoy = registro({ ultima: a(23), escogidas: 'fiscal jalisco', estados: ['jalisco'] });
  // `hoy` was reviewed barely two hours ago, so here only a difference between what is wanted and
  // what was downloaded can make it due.
  const debe = (cambios: Partial<RegistroDeLeyes>, deEmpresas: string[]) =>
    toca({ ...hoy, ...cambios }, AHORA.getTime(), true, deEmpresas);
  // What was downloaded is 'fiscal jalisco'. An empty choice asks for nothing more, while a
  // company in Sonora adds a state that is not there.
  assert.deepEqual(
    [debe({}, ['jalisco']), debe({ estados: [] }, []), debe({}, ['sonora'])],
    [false, false, true],
  );
  assert.deepEqual(
    [debe({ eleccion: 'completo' }, []), debe({ estados: 'todos' }, [])],
    [true, true],
  );
  assert.equal(debe({ escogidas: 'fiscal todos' }, ['sonora']), false);
  assert.equal(normalizar({ eleccion: 'no' }).eleccion, 'fiscal');
  // The old single `estado` counts only when `estados` is absent.
  assert.deepEqual(normalizar({ estado: 'jalisco' }).estados, ['jalisco']);

  const estados = (suyos: RegistroDeLeyes['estados'], deEmpresas: string[]) =>
    argumentos(registro({ estados: suyos }), '/n', true, deEmpresas).join(' ');
  // The company's state is joined to the chosen one and the list comes out sorted, whatever order
  // they arrived in.
  assert.equal(
    estados(['sonora'], ['jalisco']),
    '--base /n --perfil fiscal --estados jalisco,sonora --json',
  );
  // With no states the whole option is left out, instead of passing `--estados` with an empty
  // value.
  assert.equal(estados([], []), '--base /n --perfil fiscal --json');
});

test('cómo van se dice en una frase, y una revisión fallida nunca dice que están al día', () => {
  const quieto = { ahora: AHORA, revisando: false, sinInternet: false };
  const sinInternet = { ...quieto, sinInternet: true };
  const porBajar = { ...quieto, porBajar: true };
  // Each row gives the record, the moment, the long sentence and the short one. Several rows fix
  // which message wins: pending downloads over «Al día», and what is missing over the one novelty
  // in the same record. Of four missing laws two are named and the rest counted, 4 - 2 = 2. A
  // review from 3 days ago still tells its age after the news, while at 4 days the sentence
  // becomes «Sin revisar».
  const casos: [Partial<RegistroDeLeyes>, typeof quieto, largo: string, corto: string][] = [
    [{ ultima: a(23) }, { ...porBajar, revisando: true }, 'Bajando lo que falta…', 'Bajando…'],
    [{ ultima: a(23) }, porBajar, 'Por bajar lo que falta', 'Por bajar'],
    [{ eleccion: null }, sinInternet, 'Por bajar', 'Por bajar'],
    [{}, sinInternet, 'Sin internet: se bajan solas en cuanto vuelva.', 'Esperan al internet'],
    [{}, { ...quieto, revisando: true }, 'Bajando las leyes por primera vez…', 'Bajando…'],
    [
      { ultima: a(23) },
      sinInternet,
      'Al día · revisadas hoy a las 7:03 a. m.',
      'Al día · hoy 7:03 a. m.',
    ],
    [
      { ultima: a(22, 13, 31), resumen: { error: 'ninguna página oficial contestó' } },
      quieto,
      'No se pudieron revisar desde ayer a la 1:31 p. m.: ninguna página oficial contestó',
      'Sin revisar · ayer',
    ],
    [
      { ultima: a(20), resumen: { novedades: 1 } },
      quieto,
      '1 novedad · revisadas hace 3 días',
      '1 novedad · hace 3 días',
    ],
    [
      { resumen: { error: 'ninguna página oficial contestó' } },
      quieto,
      'Por bajar: ninguna página oficial contestó. Varemo vuelve a intentarlo solo.',
      'Por bajar',
    ],
    [
      { ultima: a(23), resumen: { novedades: 1, faltan: ['LISR', 'CFF', 'LIVA', 'LSS'] } },
      quieto,
      'Faltan 4: LISR, CFF y 2 más · revisadas hoy a las 7:03 a. m.',
      'Faltan 4 · hoy 7:03 a. m.',
    ],
    [
      { ultima: a(23), eleccion: 'completo', resumen: { sigue: true } },
      quieto,
      'Al día · revisadas hoy a las 7:03 a. m. · la jurisprudencia sigue bajando, por partes',
      'Al día · hoy 7:03 a. m.',
    ],
    [
      { ultima: a(19) },
      quieto,
      'Sin revisar desde hace 4 días: Varemo vuelve a intentarlo solo en cuanto tenga internet.',
      'Sin revisar · hace 4 días',
    ],
  ];
  for (const [cambios, momento, largo, corto] of casos) {
    assert.equal(estadoTexto(registro(cambios), momento), largo);
    assert.equal(estadoCorto(registro(cambios), momento), corto);
  }
});

test('de la respuesta se guarda un resumen, y una que no sirve no borra el de antes', () => {
  // Of the two novelties one is marked `inicial`, so the summary must count 1.
  const fuentes = { dof: { novedades: [{}, { inicial: true }], avisos: ['x'] } };
  const ultimo = { tc: '18.4512', publicado: '2026-10-23', desde: '2025-01-01' };
  const bueno = resumir(
    { fuentes, novedades_md: '/n.md', ocupa: { bytes: 627e6 }, tipo_de_cambio: { ultimo } },
    AHORA,
  );
  assert.equal(bueno.novedades, 1);
  const despues = trasRevisar(registro(), bueno, AHORA);
  // The size is in decimal megabytes: 627e6 bytes are 627 MB.
  assert.equal(ocupaTexto(despues), 'Ocupan 627 MB en tu compu.');
  assert.deepEqual(tipoCambioTexto(despues), {
    valor: '$18.4512',
    fecha: 'Un dólar, en el DOF del 23 de octubre de 2026',
    desde: 'La tabla de esta compu llega desde el 1 de enero de 2025.',
  });

  // An empty answer, at a different time, must keep the earlier file and also the earlier
  // `ultima`: moving that date would make the laws look reviewed and put off the next attempt.
  const fallida = trasRevisar(despues, resumir(null, AHORA), new Date());
  assert.equal(fallida.resumen?.archivo, '/n.md');
  assert.equal(fallida.ultima, despues.ultima);
  // Three requests and none answered is an error, even though the answer does bring sources.
  assert.equal(
    resumir({ fuentes, peticiones: 3, contestadas: 0 }, AHORA).error,
    'ninguna página oficial contestó',
  );
  assert.equal(resumir({ fuentes: { scjn: { sigue: true } } }, AHORA).sigue, true);
});

test('de qué norma es un libro lo dice su nombre', () => {
  // Spaces, underscores, hyphens and accents must not matter. Of '2024-2025' the last year is
  // taken, and '12026' holds no year because its digits are part of a longer number.
  const casos = {
    'NIF 2026.pdf': ['nif', '2026'],
    'NIF_2026.pdf': ['nif', '2026'],
    'NIF2026.pdf': ['nif', '2026'],
    'Normas de Auditoría 2024-2025.pdf': ['nia', '2025'],
    'Normas Internacionales de Auditoría 2025.pdf': ['nia', '2025'],
    'Normas-Internacionales-de-Auditoria_2025.pdf': ['nia', '2025'],
    'Normas_de_Información_Financiera_2026.pdf': ['nif', '2026'],
    'Libro de las NIAs.pdf': ['nia', null],
    'Handbook.epub': ['nia', null],
    'Código de Ética.pdf': ['etica', null],
    'Manifiesto 12026.pdf': ['otro', null],
  };
  for (const [nombre, [tipo, edicion]] of Object.entries(casos))
    assert.deepEqual([tipoDe(nombre), edicionDe(nombre)], [tipo, edicion], nombre);
});

test('una cita lleva a su página oficial y a ninguna otra', () => {
  const isa = 'https://standards.xrb.govt.nz/standards-navigator/isa-nz-';
  // Each value is what follows the common address. With several paragraphs the link goes to the
  // first, 13 of «13 y 15», and 'a7' becomes 'A7'. The word «Revisada» does not decide the page by
  // itself: 540 leads to the revised one without it, and 600 has no suffix even with it.
  const nias: Record<string, string> = {
    'NIA 315 Revisada 2019': '315-revised-2019/',
    'NIA 220 (Revisada), párrafos 13 y 15': '220-revised/#13',
    'NIA 505, párrafo a7 (por verificar)': '505/#A7',
    'NIA 505, párr. 7': '505/#7',
    // La vigente, como se cite.
    'NIA 540, párrafo 13': '540-revised/#13',
    'NIA 315 (Revisada), párrafo 21': '315-revised-2019/#21',
    'NIA 600 (Revisada)': '600/',
  };
  for (const [cita, pagina] of Object.entries(nias))
    assert.equal(paginaNia(cita)?.url, isa + pagina);
  assert.equal(
    paginaNia('NIA 220 (Revisada), párrafo 13')?.nombre,
    'NIA 220 (Revisada), párrafo 13',
  );

  const en = (clave: string) => `https://www.diputados.gob.mx/LeyesBiblio/${clave}.pdf`;
  // The name keeps the article and drops the fraction. An `undefined` means no page: for lowercase
  // initials, and for a regulation that is not recognised, which must not fall back to its law.
  const casos: Record<string, string | undefined> = {
    'LISR, art. 27, fracción III': 'LISR, artículo 27',
    'CFF, artículo 17-H Bis': 'CFF, artículo 17-H Bis',
    'la Ley del Impuesto sobre la Renta, artículo 27': 'LISR, artículo 27',
    'lisr, art. 27': undefined,
    // Lo citado es el reglamento, no su ley.
    'Reglamento del Código Fiscal de la Federación, artículo 57': 'RCFF, artículo 57',
    'Reglamento del CFF, art. 57': 'RCFF, artículo 57',
    'el Reglamento de la Ley del Impuesto sobre la Renta': 'RLISR',
    'Reglamento de la LSS, art. 3': undefined,
  };
  for (const [cita, nombre] of Object.entries(casos))
    assert.equal(paginaLey(cita, en)?.nombre, nombre, cita);
  // This citation does give a page above, so the `null` comes from the address alone: one without
  // https, one on another host and one that is not even text.
  for (const mala of [
    'http://www.diputados.gob.mx/LeyesBiblio/x',
    'https://otra.mx/LeyesBiblio/x',
    7,
  ])
    assert.equal(
      paginaLey('LISR', () => mala),
      null,
    );
});
