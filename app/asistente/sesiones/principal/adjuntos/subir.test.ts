import assert from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import {
  closeSync,
  existsSync,
  mkdirSync,
  openSync,
  readdirSync,
  readFileSync,
  renameSync,
  symlinkSync,
  truncateSync,
  writeFileSync,
} from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { beforeEach, test } from 'node:test';
import type { ComoFoto } from '../../../../../escritorio/tipos.ts';
import { SinCarpeta } from '../../../../cimientos/carpetas/principal/puerta.ts';
import { enElAno } from '../../../../cimientos/nucleo/principal/ano.ts';
import { carpetaPasajera } from '../../../../cimientos/nucleo/principal/archivos.ts';
import { hoyIso } from '../../../../cimientos/texto/comun/fecha.ts';
import type { Contenido } from '../../comun/mensajes.ts';
import { nombreParaTodos } from './adjuntos.ts';
import { crearSubir, limpiarPegados } from './subir.ts';

let casa = '';
const en = (...partes: string[]) => join(casa, ...partes);
/**
 * By default a file contains its own name, so two files with different names never pass for the
 * same evidence, and a later read can tell which one survived.
 */
const escribir = (nombre: string, dato = nombre) => {
  writeFileSync(en(nombre), dato);
  return en(nombre);
};
const DIA = hoyIso();
/**
 * Sorted because readdir promises no order. It throws if the day folder was never created, so an
 * empty list means that copying began and was undone.
 */
const delChat = () => readdirSync(en('equipo', 'Del chat', DIA)).sort();

beforeEach(() => {
  casa = carpetaPasajera();
  // mkdirSync is not recursive here, so trabajo has to come before trabajo/_control. “Del chat” is
  // left out on purpose: the upload itself must create it.
  for (const carpeta of ['equipo', 'trabajo', 'trabajo/_control']) mkdirSync(en(carpeta));
});

/** `pesa` dice cuánto ocupa una foto en PNG; las de JPEG son chicas. */
function subir({
  pesa = 10,
  equipo = en('equipo') as string | undefined,
  falla = null as Error | null,
} = {}) {
  // A null for .heic plays the photo that cannot be read: it is still saved as a file, but the
  // note does not say it travels in the message.
  const achicarFoto = async (ruta: string, { tipo }: ComoFoto) =>
    ruta.endsWith('.heic') ? null : new Uint8Array(tipo === 'image/png' ? pesa : 3);
  return crearSubir({
    datos: casa,
    escritorio: {
      achicarFoto,
      portapapeles: { leerImagen: async () => new Uint8Array(pesa) } as never,
    },
    registro: {
      async exigirAlta() {
        if (falla) throw falla;
        return {
          ejercicios: {
            2025: { carpetas: (equipo ? { equipo } : {}) as Record<string, string> },
          },
        };
      },
    },
    anotar: () => {},
    // The number of files picks the wording: two or more get a copy path and “ábrelos ahí”, while
    // a single one gets null and the text for files that have not reached the mirror.
    traerDelEquipo: async (_, archivos) => (archivos.length > 1 ? '/copia' : null),
  });
}

/**
 * An error result or a plain string fails here with its JSON, so the cause shows up in the test
 * output. Otherwise the first block is the text and the rest are photos.
 */
const partes = (hecho: { contenido: Contenido } | { error: string }) => {
  assert.ok('contenido' in hecho && typeof hecho.contenido !== 'string', JSON.stringify(hecho));
  const [texto, ...fotos] = hecho.contenido;
  return {
    texto: texto?.type === 'text' ? texto.text : '',
    fotos: fotos.map(f => (f.type === 'image' ? f.source.media_type : f.type)),
  };
};

test('lo que se sube queda en la carpeta del equipo sin pisar nada, y el asistente lo sabe', async () => {
  const rutas = [escribir('Edo cta.pdf'), escribir('foto.PNG'), escribir('rara.heic')];
  assert.deepEqual(partes(await subir().conAdjuntos(en('trabajo'), '', rutas)), {
    texto: `Te mando esto.\n\n[Subí 3 archivos desde el chat. La app los guardó en la carpeta del equipo: “Del chat/${DIA}/Edo cta.pdf”, “Del chat/${DIA}/foto.PNG” (la foto va en este mensaje), “Del chat/${DIA}/rara.heic”. Para usarlo como evidencia, entra por el espejo del equipo y el portero, como cualquier otro. Ya están en ese espejo, con esa misma ruta dentro de “/copia”: ábrelos ahí. Si son de un rubro o de un papel, clasifícalos con \`legajo.py clasificar\` para que vayan a su rubro en el legajo; si no, se quedan en “Del chat”.]`,
    fotos: ['image/png'],
  });
  // Interrumpirlo o mandarlo otra vez no deja la misma evidencia dos veces.
  assert.match(
    partes(await subir().conAdjuntos(en('trabajo'), '', rutas)).texto,
    /Edo cta\.pdf”.*foto\.PNG”/,
  );
  assert.deepEqual(delChat(), ['Edo cta.pdf', 'foto.PNG', 'rara.heic']);
  escribir('Edo cta.pdf', 'otro');
  // The earlier record has no rubro, so it is not even a candidate for reuse under rubro 4. The
  // file is copied, and since its name is taken it becomes “Edo cta (2).pdf”.
  const contexto = { origen: 'aclaracion', rubro: 4, papel: 'Bancos' } as const;
  assert.deepEqual(partes(await subir().conAdjuntos(en('trabajo'), 'Va', [rutas[0]!], contexto)), {
    texto: `Va\n\n[Subí un archivo desde el chat. La app lo guardó en la carpeta del equipo: “Del chat/${DIA}/Edo cta (2).pdf”. Para usarlo como evidencia, entra por el espejo del equipo y el portero, como cualquier otro. A ese espejo todavía no llega: búscalo ahí al rato. Ya quedó con el rubro 4 (Bancos): van a su carpeta en el legajo.]`,
    fotos: [],
  });

  // De un pendiente sin rubro, a quien sólo platica no se le pide lo que no puede hacer.
  const suelto = { origen: 'aclaracion' } as const;
  assert.match(
    partes(await subir().conAdjuntos(en('trabajo'), 'Va', [rutas[1]!], suelto)).texto,
    /al rato\. En el legajo, se queda en “Del chat”\.\]$/,
  );
  // Still four files: the loose foto.PNG matched its first record, because rubro and papel are
  // both null in each and origen is not compared.
  assert.deepEqual(delChat(), ['Edo cta (2).pdf', 'Edo cta.pdf', 'foto.PNG', 'rara.heic']);
  assert.equal(readFileSync(en('equipo', 'Del chat', DIA, 'Edo cta.pdf'), 'utf8'), 'Edo cta.pdf');
  const constancia = readFileSync(en('trabajo/_control/adjuntos.jsonl'), 'utf8').split('\n');
  // Index 3 is the fourth line: three from the first send, none from the repeat, since only new
  // copies are recorded, and then this one. The time is set aside because it changes on every run.
  const { t: _, ...linea } = JSON.parse(constancia[3]!);
  assert.deepEqual(linea, {
    tipo: 'subido',
    relativa: `Del chat/${DIA}/Edo cta (2).pdf`,
    origen: 'aclaracion',
    rubro: '4',
    papel: 'Bancos',
    ejercicio: null,
  });
  // El mismo archivo en otro año es evidencia de ése, aunque usen la misma carpeta.
  const enOtro = () => subir().conAdjuntos(en('trabajo'), 'Va', [rutas[1]!]);
  assert.match(partes(await enElAno(en('trabajo'), '2025', enOtro)).texto, /foto \(2\)\.PNG/);
});

test('uno que sólo está en la nube se manda cuando baja', {
  skip: process.platform === 'win32',
}, async () => {
  // No se deja leer hasta que alguien escribe en él.
  execFileSync('mkfifo', [en('Contrato.pdf')]);
  // Not awaited, because reading a fifo blocks until a writer opens it; waiting here would hang
  // the test before anything could “download”.
  const hecho = subir().conAdjuntos(en('trabajo'), '', [en('Contrato.pdf')]);
  await new Promise(listo => setTimeout(listo, 4500));
  const llega = openSync(en('Contrato.pdf'), 'r+');
  // The real file takes the path before the fifo is closed. Closing gives the blocked reader its
  // end of file, and the copy that follows must already find a regular file there.
  renameSync(escribir('ya bajó'), en('Contrato.pdf'));
  closeSync(llega);
  assert.match(partes(await hecho).texto, /Contrato\.pdf/);
});

test('las fotos de un mensaje nunca pesan más de lo que Claude recibe', async () => {
  const fotos = ['a.png', 'b.png', 'c.png', 'd.png'].map(nombre => escribir(nombre));
  const tipos = async (pesa: number) =>
    partes(await subir({ pesa }).conAdjuntos(en('trabajo'), '', fotos)).fotos;
  const [png, jpeg] = ['image/png', 'image/jpeg'];
  // The shared PNG allowance is 8,388,608 bytes. Two photos of 3,000,000 leave 2,388,608, so the
  // third and fourth no longer fit and go as JPEG.
  assert.deepEqual(await tipos(3e6), [png, png, jpeg, jpeg]);
  // At 4,000,000 each photo exceeds the 3,670,016 limit for a single PNG, so even the first goes
  // as JPEG with the shared allowance untouched.
  assert.deepEqual(await tipos(4e6), [jpeg, jpeg, jpeg, jpeg]);
});

test('el nombre que recibe el equipo lo acepta cualquier nube', () => {
  // Each forbidden or control character becomes one hyphen, then dots and spaces are trimmed from
  // the end only. If nothing is left, as with “. .”, the name falls back to “archivo”.
  for (const [nombre, queda] of [
    ['Acta 3:2026.pdf', 'Acta 3-2026.pdf'],
    ['¿Cuál? <"1|2*">.pdf. ', '¿Cuál- --1-2---.pdf'],
    ['dos\nrenglones', 'dos-renglones'],
    ['. .', 'archivo'],
  ])
    assert.equal(nombreParaTodos(nombre!), queda);
});

test('si uno no se puede subir, no se copia ninguno y se dice por qué', async () => {
  const bien = escribir('bien.pdf');
  const justo = escribir('justo.pdf');
  // Exactly 50 × 2^20 bytes, which is still accepted because the check is “greater than”; pesado
  // has one byte more. truncateSync stretches the file without having to write its contents.
  truncateSync(justo, 52_428_800);
  const pesado = escribir('pesado.pdf');
  truncateSync(pesado, 52_428_801);
  const SIN_CARPETA =
    'Esta auditoría no tiene carpeta del equipo: ahí se guarda lo que subes. Revísala en el alta.';
  // Files, expected error and, optionally, another team folder. Passing bien as the folder covers
  // a path that exists but is a file.
  const casos: [string[], string, string?][] = [
    [Array(11).fill(bien), 'Van 10 archivos por mensaje como máximo.'],
    [[bien, en('no está.pdf')], 'No encontré “no está.pdf”.'],
    [[bien, en('trabajo')], '“trabajo” no es un archivo: sube los archivos de la carpeta.'],
    [[justo, pesado], '“pesado.pdf” pesa más de 50 MB: súbelo directo a la carpeta del equipo.'],
    [[bien], SIN_CARPETA, ''],
    [[bien], SIN_CARPETA, bien],
    // Sí tiene: su disco no está conectado.
    [
      [bien],
      'No encuentro la carpeta del equipo, donde se guarda lo que subes: si vive en otro disco, conéctalo y mándalo otra vez.',
      en('otro disco/equipo'),
    ],
  ];
  for (const [rutas, error, equipo] of casos)
    assert.deepEqual(
      await subir({ equipo: equipo ?? en('equipo') }).conAdjuntos(en('trabajo'), 'hola', rutas),
      {
        error,
      },
    );
  // Se desconectó el disco de la auditoría: no se sabe si tiene, y no se dice que no.
  const falla = new SinCarpeta();
  assert.deepEqual(await subir({ falla }).conAdjuntos(en('trabajo'), 'hola', [bien]), {
    error: falla.message,
  });
  // Not even “Del chat” exists, since every check runs before the first copy.
  assert.deepEqual(readdirSync(en('equipo')), []);
});

test('sin espacio o sin permiso, la persona recibe la causa y no queda un archivo a medias', {
  skip: process.platform !== 'linux',
}, async () => {
  // Writing to /dev/full fails as a full disk would. The copy itself succeeds and only the record
  // fails, so this covers the undo that follows a failed anotar.
  symlinkSync('/dev/full', en('trabajo/_control/adjuntos.jsonl'));
  const hecho = await subir().conAdjuntos(en('trabajo'), 'hola', [escribir('a.pdf')]);
  assert.match('error' in hecho ? hecho.error : '', /^No se pudieron guardar tus archivos/);
  assert.deepEqual(delChat(), []);
  // Donde nadie puede escribir, tampoco el administrador.
  const sinPermiso = await subir({ equipo: '/sys' }).conAdjuntos(en('trabajo'), '', [en('a.pdf')]);
  assert.match('error' in sinPermiso ? sinPermiso.error : '', /^Tu compu no tiene permiso/);
});

test('una imagen pegada sigue ahí aunque se mande días después, y al mes ya no está', async () => {
  // A broken link with the pasted-image prefix makes stat fail during the cleanup, which must
  // still go on to delete the expired folder.
  symlinkSync('no está', join(casa, 'varemo-pegado-'));
  const ruta = (await subir({ pesa: 7 }).respuestas.pegarImagen())!;
  // Lo temporal se borra al reiniciar la compu.
  assert.equal(dirname(dirname(ruta)), casa);
  assert.match(basename(ruta), /^Captura \d{4}-\d\d-\d\d \d\d\.\d\d\.\d\d\.png$/);
  // The clock is moved forward instead of ageing the folder: its modification date is compared
  // with the time passed in.
  await limpiarPegados(casa, Date.now() + 10 * 24 * 3_600_000);
  assert.equal(existsSync(ruta) && readFileSync(ruta).length, 7);
  await limpiarPegados(casa, Date.now() + 32 * 24 * 3_600_000);
  assert.equal(existsSync(dirname(ruta)), false);
});
