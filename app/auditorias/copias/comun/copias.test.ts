/*
 * Checks copy progress, disk space and resume decisions against literal inputs. Progress lines
 * pass through leerRenglon into one mutable state, which the text functions then read; folder
 * weights pass through espacio before becoming a sentence. Where elapsed time decides the result,
 * the clock is passed in.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  archivoQueEspera,
  avanceVacio,
  crearRitmo,
  leerRenglon,
  sinAvance,
  textoAvance,
  textoFalta,
} from './avance.ts';
import { avisoWindows, espacio, type PesoDeCarpeta, textoEspacio, textoPeso } from './espacio.ts';
import { primeraCortada } from './fondo.ts';
import { peso } from './medidas.ts';

const con = (...renglones: string[]) => {
  const va = avanceVacio();
  // Order matters, since each line overwrites part of the same object; the fixed clock makes
  // `desde` 1000 for a file started here.
  for (const renglon of renglones) leerRenglon(renglon, va, 1000);
  return va;
};

test('lo que dice el programa se cuenta en palabras', () => {
  // With 600000 of 700000 bytes both sizes read 1 MB, so they are dropped while files remain. In
  // the last case the 1.5 GB come from `leido`, as no file is finished yet.
  const casos: [string[], string | null][] = [
    [['otra cosa'], null],
    [['avance: 437 de 20000 archivos, 600000 de 700000 bytes'], 'Copiando: 437 de 20,000 archivos'],
    [
      ['avance: 20000 de 20000 archivos, 700000 de 700000 bytes'],
      'Copiando: 20,000 de 20,000 archivos (1 MB de 1 MB)',
    ],
    [
      [
        'avance: 0 de 1 archivos, 0 de 2000000000 bytes',
        'copiando 1: a/b.zip',
        'leyendo: 1500000000 de 2000000000 bytes',
      ],
      'Copiando: 0 de 1 archivo (1.5 GB de 2 GB)',
    ],
  ];
  for (const [renglones, texto] of casos) assert.equal(textoAvance(con(...renglones)), texto);
  assert.deepEqual([0, 5, 437e6, 999.6e6, 1.94e9].map(peso), [
    '0 MB',
    '1 MB',
    '437 MB',
    '1,000 MB',
    '1.9 GB',
  ]);
  // The file name must vanish with its progress line, leaving only the real message.
  const salida =
    'avance: 1 de 2 archivos, 3 de 4 bytes\n\ncopiando 2: Nómina.xlsx\nSe llenó el disco.\n';
  assert.equal(sinAvance(salida), 'Se llenó el disco.');
});

test('se nombra el archivo que detiene a los demás', () => {
  const copiando = con('copiando 1: a/b.pdf');
  // Started at 1000, the file has taken 2999 ms here and 3000 ms on the next line, where the
  // inclusive limit is reached.
  assert.equal(archivoQueEspera(copiando, '', 3999), null);
  assert.equal(archivoQueEspera(copiando, '', 4000)?.etiqueta, 'Copiando');
  const enNube = archivoQueEspera(copiando, '/x/OneDrive - Despacho/ACME', 4000);
  assert.deepEqual([enNube?.etiqueta, enNube?.nombre], ['OneDrive está bajando', 'b.pdf']);
  // A cloud download is named at once, with 0 ms elapsed.
  const baja = con('de la nube: 90000000 bytes: b.pdf', 'leyendo: 12000000 de 90000000 bytes');
  assert.deepEqual(archivoQueEspera(baja, '', 1000), {
    etiqueta: 'La nube está bajando',
    nombre: 'b.pdf',
    detalle: '90 MB · va en 12 MB',
  });
});

test('cuánto falta se dice sólo cuando se puede saber', () => {
  const ritmo = crearRitmo();
  ritmo.anotar(0, 0);
  // Samples spanning 7000 ms fall short of the 8000 ms minimum, so there is no rate yet.
  ritmo.anotar(7e6, 7000);
  assert.equal(ritmo.porSegundo(), null);
  ritmo.anotar(10e6, 10_000);
  assert.equal(ritmo.porSegundo(), 1e6);
  // At 1e6 bytes per second, 3e9 bytes take 3000 s, or 50 min; 6e9 take 6000 s, past the 5400 s
  // where hours begin.
  const falta = (bytes: number) => con(`avance: 9 de 10 archivos, 0 de ${bytes} bytes`);
  assert.equal(textoFalta(falta(3e9), null), 'Falta 1 archivo (3 GB)');
  assert.equal(textoFalta(falta(3e9), 1e6), 'Falta 1 archivo (3 GB) · unos 50 min a este paso');
  assert.match(textoFalta(falta(6e9), 1e6)!, /unas 2 h/);
});

test('antes de copiar se sabe si cabe, contando lo que la nube baja', () => {
  const suma = (bytes: number) => ({ archivos: bytes ? 1 : 0, bytes });
  const carpeta = (
    faltan: number,
    nube: number,
    libre?: PesoDeCarpeta['libre'],
  ): PesoDeCarpeta => ({
    pesar: true,
    archivos: 1,
    bytes: faltan,
    faltan: suma(faltan),
    en_la_nube: suma(nube),
    ...(libre && { libre }),
  });
  const junto = { copia: 2e9, original: 2e9, mismo_disco: true };
  const aparte = { copia: 90e9, original: 2e9, mismo_disco: false };
  // The first case leaves 400 MB of 2 GB, under the 500 MB margin, hence 100 MB to free. In the
  // third, the cloud folder's own disk is the tighter one: 2 GB free for 3 GB. Without `libre`
  // nothing is said and the copy counts as fitting.
  const casos: [PesoDeCarpeta, boolean, RegExp | null][] = [
    [carpeta(1.6e9, 0, junto), false, /Libera al menos 100 MB y/],
    [
      carpeta(1e9, 1e9, junto),
      false,
      /ocupan 2 GB en tu compu \(1 GB de la copia y 1 GB que la nube/,
    ],
    [carpeta(3e9, 3e9, aparte), false, /al disco donde tiene su carpeta, y ahí sólo quedan 2 GB/],
    [carpeta(1e9, 0, junto), true, /ocupan 1 GB en tu compu y te quedan 2 GB libres/],
    [carpeta(9e9, 0), true, null],
  ];
  for (const [cliente, cabe, texto] of casos) {
    const cual = espacio({ cliente });
    assert.equal(cual.cabe, cabe);
    const dicho = textoEspacio(cual, false)?.texto ?? null;
    if (texto) assert.match(dicho!, texto);
    else assert.equal(dicho, null);
  }
  assert.equal(
    textoPeso(espacio({ cliente: carpeta(2e9, 2e9) }).roles.cliente),
    '1 archivo · 2 GB · todo en la nube',
  );
  assert.equal(avisoWindows(false, suma(1), ['C:\\OneDrive']), null);
  assert.ok(avisoWindows(true, null, ['C:\\OneDrive']));
});

test('sólo se retoma sola una primera copia que nadie está haciendo', () => {
  const cortada = { en_curso: true, termino: '', desde: '2026-01-01T00:00:00.000Z', pid: 77 };
  const abrio = Date.parse('2026-01-02');
  // Each case changes one field of a resumable copy. 'ayer' parses to NaN, which fails the date
  // comparison, and only pid 99 counts as alive.
  const casos: [object, boolean][] = [
    [{}, true],
    [{ termino: '2025-12-01T00:00:00.000Z' }, false],
    [{ desde: '2026-01-03T00:00:00.000Z' }, false],
    [{ desde: 'ayer' }, false],
    [{ en_curso: false }, false],
    [{ pid: 99 }, false],
  ];
  for (const [cambio, si] of casos)
    assert.equal(
      primeraCortada({ ...cortada, ...cambio }, abrio, pid => pid === 99),
      si,
    );
});
