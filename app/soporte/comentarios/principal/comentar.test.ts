// Sale justo lo que la persona vio, una vez, y nada que no se haya revisado.
import assert from 'node:assert/strict';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { INICIAL } from '../../../cimientos/nube/comun/conexion.ts';
import type { Envio } from '../../../cimientos/nube/comun/envio.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import type {
  CorrerPrograma,
  ProgramResult,
} from '../../../cimientos/programas/principal/tipos.ts';
import type { ComentarioEscrito, CommentRequest } from '../comun/registros.ts';
import { crearComentar, mandados } from './comentar.ts';
import { crearContexto, queHacia } from './contexto.ts';
import { crearDevueltos } from './devueltos.ts';
import { DE_UNA_REVISION } from './reglas.ts';
import { crearRevisor } from './revisor.ts';

/**
 * Runs the review-then-send path of crearComentar against a made-up compu, and then mandados and
 * crearDevueltos on their own. compu() joins the real context builder and reviewer to a fake
 * program, a fake envio and a fake red, and hands back one object holding both the answers and the
 * state the fakes read. A test changes that state between calls, so the order of review, change
 * and send matters. The temporary folder is shared and doubles as the captures folder, while the
 * requests sent are counted per compu().
 */
const casa = carpetaPasajera();
const ESCRITO: ComentarioEscrito = {
  tipo: 'error',
  texto: ' No abre ',
  pantalla: 'Panel de la auditoría',
  captura: null,
};
const SIN_TRABAJOS = async () => [];

/** `contesta` es lo que diría el programa que revisa; sin él, que todo está bien. */
function compu(contesta?: Partial<ProgramResult>) {
  const enviados: CommentRequest[] = [];
  const notas: string[] = [];
  const esta = {
    enviados,
    notas,
    envio: { estado: 'recibido', folio: 'C-012' } as Envio,
    /** Las revisiones seguidas en que no se llegó a internet. */
    fallas: 1,
    redes: 0,
    bitacora: ['09:00:00 uno', '09:00:01 dos'],
  };
  // Stands in for the reviewing program: the request arrives as JSON in entrada and the verdict
  // leaves as JSON in salida. It trims the text, so ' No abre ' comes back as 'No abre'.
  const programa: CorrerPrograma = async (_, __, opciones) => {
    const pedido: CommentRequest = JSON.parse(opciones!.entrada!);
    // Keeping one log line makes the reviewed context differ from the requested one, so a test can
    // tell which of them was sent. A context without ultimo gets undefined here, and
    // JSON.stringify drops that key.
    const contexto = { ...pedido.contexto, ultimo: pedido.contexto.ultimo?.slice(0, 1) };
    const texto = pedido.texto.trim();
    const dicho = { ok: true, texto, contexto, captura: pedido.captura !== null, quitados: 2 };
    // contesta is spread last so that a test can replace salida or add flags such as sinPython.
    return { codigo: 0, salida: JSON.stringify(dicho), ...contesta };
  };
  const anotar = (nota: string) => void notas.push(nota);
  const contextoDe = crearContexto({
    bitacora: { lista: () => [...esta.bitacora] },
    sistemaDeLaCompu: async () => 'Linux 6',
    // Each job reports only its part, and the parts are merged over SIN_TRABAJO: the assistant
    // busy and corridas at 2.
    trabajos: () => [() => ({ asistente: true }), () => ({ corridas: 2 })],
  });
  const respuestas = crearComentar({
    contextoDe,
    carpetaCapturas: casa,
    archivoDeMandados: () => join(casa, 'mandados.jsonl'),
    // Throws if a diagnostic is ever assembled, which only an 'error' with diagnostico true asks
    // for.
    armarDiagnostico: () => assert.fail('nadie lo pidió'),
    verDiagnostico: () => null,
    revisar: crearRevisor({ programa, anotar, trabajosDeLaCompu: SIN_TRABAJOS }),
    async enviar({ pedido }) {
      enviados.push(pedido as never);
      // Read at the moment of sending, so a test can set esta.envio after building the compu.
      return esta.envio;
    },
    red: {
      async revisarRed() {
        esta.redes++;
        return null;
      },
      conexion: () => ({ ...INICIAL, fallas: esta.fallas }),
    },
  });
  // Object.assign writes into esta itself instead of a copy; otherwise changes a test makes to
  // fallas or bitacora would not reach the fakes.
  return Object.assign(esta, respuestas);
}

test('se manda lo que se vio, una sola vez, y sólo si no cambió', async () => {
  const esta = compu();
  const captura = join(casa, 'captura-1.png');
  writeFileSync(captura, 'png');
  const conFoto = { ...ESCRITO, captura };
  const revision = await esta.revisarComentario(conFoto);
  assert.ok(revision.ok);
  // The preview carries the image as a data URL: the three bytes 'png' are cG5n in base64. The
  // version is compared with itself, so a new release doesn't break the test.
  assert.deepEqual(revision.previa, {
    tipo: 'error',
    texto: 'No abre',
    captura: 'data:image/png;base64,cG5n',
    filas: [
      ['En qué pantalla', 'Panel de la auditoría'],
      ['Qué hacía la app', 'el asistente estaba trabajando; 2 papeles se estaban haciendo'],
      ['Versión', revision.previa.filas[2]![1]],
      ['Sistema', 'Linux 6'],
      ['Lo último que pasó', '09:00:00 uno'],
    ],
    quitados:
      'De lo que agrega la app se quitaron 2 renglones que podían llevar datos de tus clientes.',
    diagnostico: null,
  });
  // Text, capture and type are all part of the signature, so changing one finds no reviewed
  // request. The refusal leaves the stored one in place for the sends below.
  for (const otro of [{ texto: 'No abre.' }, { captura: null }, { tipo: 'sugerencia' as const }])
    assert.deepEqual(await esta.enviarComentario({ ...conFoto, ...otro }), {
      ok: false,
      texto: 'Primero revisa lo que se va a mandar.',
    });
  // La bitácora sigue: lo que sale es lo de cuando se revisó.
  esta.bitacora.push('09:00:02 tres');
  // enviarComentario takes the request out of the map before its first await, so the second call
  // finds nothing even though the first hasn't finished. The text without spaces matches too,
  // because the signature trims it.
  const [uno, dos] = await Promise.all([
    esta.enviarComentario({ ...conFoto, texto: 'No abre' }),
    esta.enviarComentario(conFoto),
  ]);
  assert.ok(uno.ok && !dos.ok);
  assert.match(uno.texto, /^Recibido, C-012\. Gracias: con esto lo podemos arreglar/);
  const [{ contexto, ...salio }, ...otros] = esta.enviados as [CommentRequest];
  // What goes out holds the path of the capture, not the data URL of the preview, and the empty
  // list proves there was a single send.
  assert.deepEqual([salio, otros], [{ tipo: 'error', texto: 'No abre', captura }, []]);
  assert.deepEqual(contexto.ultimo, ['09:00:00 uno']);
});

test('una revisión que se dejó a medias no le quita la suya a la que se vio después', async () => {
  const esta = compu();
  // Both reviews are under way at once, and each is stored under its own signature, so the later
  // one can't displace the first.
  const [otra] = await Promise.all([
    esta.revisarComentario(ESCRITO),
    esta.revisarComentario({ ...ESCRITO, texto: 'Otra cosa' }),
  ]);
  assert.ok(otra.ok && (await esta.enviarComentario(ESCRITO)).ok);
});

test('lo que agrega la aplicación es lo de cada clase, y la imagen sólo una suya', async () => {
  const esta = compu();
  const agrega = async (otro: Partial<ComentarioEscrito>) => {
    const escrito = { ...ESCRITO, ...otro };
    await esta.revisarComentario(escrito);
    await esta.enviarComentario(escrito);
    // enviados keeps growing across calls, so the latest request is the last one.
    const { contexto, captura } = esta.enviados.at(-1)!;
    return [...Object.keys(contexto), captura];
  };
  // The capture sits in a subfolder, and only files directly inside the captures folder are
  // accepted.
  const pide = { diagnostico: true, captura: join(casa, 'otra', 'captura-1.png') };
  assert.deepEqual(await agrega({ tipo: 'sugerencia', ...pide }), ['version', 'sistema', null]);
  // This path begins with the captures folder but resolves to its parent, so the image becomes
  // null. With fijo the context stops at pantalla, without haciendo or ultimo.
  assert.deepEqual(await agrega({ fijo: true, captura: `${casa}/../x.png` }), [
    'version',
    'sistema',
    'pantalla',
    null,
  ]);
  assert.equal(
    queHacia({ asistente: false, corridas: 1, aparte: 1 } as never),
    'el asistente estaba libre; 1 papel se estaba haciendo; 1 asistente trabajaba aparte',
  );
});

test('de cada falla se dice qué hacer, y nada sale sin revisar', async () => {
  const quitar = [{ que: 'Grupo Roca', donde: 'captura', porque: 'es el nombre de un cliente' }];
  // The third value says whether the answer offers to send a diagnostic; left out, it counts as
  // false.
  const casos: [Partial<ProgramResult>, RegExp, boolean?][] = [
    [{ salida: 'Traceback…\nSyntaxError' }, /el programa que lo revisa no corrió\. Manda el/, true],
    [{ salida: 'Varemo necesita Python 3.14' }, /falta Python 3\.14, que Varemo trae/, true],
    [{ salida: '', sinPython: true }, /falta Python 3\.14/, true],
    [{ salida: 'x', sinLinux: true }, /se revisan en Linux, que todavía no está listo/],
    [{ salida: '{"ok": false, "error": "No se pudo leer la imagen."}' }, /^No se pudo leer la/],
    [{ salida: JSON.stringify({ ok: false, quitar }) }, /en la captura.*sale sin ella/],
  ];
  for (const [contesta, dice, conDiagnostico] of casos) {
    const esta = compu(contesta);
    const r = await esta.revisarComentario(ESCRITO);
    // An answer without texto is matched as whole JSON. Removing the opening quote lets patterns
    // with ^ match the start of a plain text.
    assert.match(JSON.stringify('texto' in r ? r.texto : r).replace(/^"/, ''), dice);
    assert.equal('diagnostico' in r && r.diagnostico, conDiagnostico ?? false);
    // A failed review stores nothing, so sending is refused before envio is reached.
    assert.equal((await esta.enviarComentario(ESCRITO)).ok, false);
    assert.deepEqual(esta.enviados, []);
  }

  const envios: [Envio, object, RegExp][] = [
    [{ estado: 'recibido', folio: null }, { ok: true, folio: null }, /^Recibido\. Gracias/],
    [
      { estado: 'esperando', porque: 'conexion', error: 'x' },
      { ok: true, pendiente: true },
      /ya está revisado y se manda solo/,
    ],
    [{ estado: 'sin_saber', error: 'Killed' }, { ok: false, diagnostico: true }, /no corrió/],
    [{ estado: 'rechazado', error: 'No cupo.' }, { ok: false }, /^No cupo\.$/],
    [
      { estado: 'rechazado', error: 'x', quitar: [{ que: 'a' }], deLaNube: true },
      { ok: false, nota: null },
      /^La nube de Varemo encontró esto/,
    ],
  ];
  const esta = compu();
  for (const [envio, como, dice] of envios) {
    esta.envio = envio;
    // Every send uses up its review, so each round needs a new one.
    await esta.revisarComentario(ESCRITO);
    const r = await esta.enviarComentario(ESCRITO);
    // Spreading como over r must change nothing, which checks only the fields named in como.
    assert.deepEqual({ ...r, ...como }, r);
    assert.match('titulo' in r ? r.titulo : r.texto, dice);
  }
  // The network is checked only for 'esperando', and one of the five results has that state.
  assert.equal(esta.redes, 1);
  // Con internet, aunque la nube ya conteste otra vez.
  esta.envio = { estado: 'esperando', porque: 'conexion', error: 'x' };
  // The same result gave "se manda solo" with fallas at 1; at 0 the message names the cloud
  // instead.
  esta.fallas = 0;
  await esta.revisarComentario(ESCRITO);
  const sinNube = await esta.enviarComentario(ESCRITO);
  assert.match('texto' in sinNube ? sinNube.texto : '', /^La nube de Varemo no contesta/);
});

test('de lo que mandó la persona se ve lo más nuevo, aunque un renglón esté dañado', () => {
  const renglones = Array.from({ length: 25 }, (_, n) => JSON.stringify({ id: `C-${n}` }));
  const sola = JSON.stringify({ id: 'C-26', texto: `${DE_UNA_REVISION} Citar la NIF` });
  // Three lines are skipped: the one starting with DE_UNA_REVISION, the one without an id and the
  // one cut short, which doesn't parse.
  const lista = mandados([...renglones, sola, '{"sin": "id"}', '{"id": "C-25'].join('\n'));
  // The 25 good lines, C-0 to C-24, are reversed and cut to 20, so they run from C-24 down to C-5.
  assert.deepEqual([lista.length, lista[0]!.id, lista.at(-1)!.id], [20, 'C-24', 'C-5']);
});

test('lo que la nube no quiso al volver el internet regresa con su porqué, hasta recogerlo', async () => {
  const datos = carpetaPasajera();
  // Each call builds a new instance over the same folder, as reopening the application would, so
  // what is read must come from disk.
  const abrir = () => crearDevueltos(datos);
  const { devolver } = abrir();
  const entrada = (id: string, texto: string) => ({
    id,
    desde: '',
    tipo: 'comentario' as const,
    comentario: 'error' as const,
    pedido: { texto },
  });
  await devolver(entrada('a', 'El primero'), { estado: 'rechazado', error: 'Es muy largo.' });
  await devolver(entrada('b', 'Otro'), {
    estado: 'rechazado',
    error: '',
    quitar: [{ que: 'RFC' }],
  });
  // Si la apagan antes de tacharlo de la fila, se intenta y se devuelve otra vez.
  await devolver(entrada('b', 'Otro'), {
    estado: 'rechazado',
    error: '',
    quitar: [{ que: 'RFC' }],
  });
  const { comentarioDevuelto, recogerComentario } = abrir().respuestas;
  // Looking doesn't remove it: the oldest stays first until recogerComentario gets its id.
  assert.deepEqual(await comentarioDevuelto(), {
    id: 'a',
    texto: 'El primero',
    porque: { ok: false, texto: 'Es muy largo.' },
  });
  await recogerComentario('a');
  assert.equal((await comentarioDevuelto())?.texto, 'Otro');
  await recogerComentario('b');
  assert.equal(await abrir().respuestas.comentarioDevuelto(), null);
});
