// Lo que se abre en cada compu llega al despacho una vez y con su hora, aunque falte internet o la nube no pueda todavía.
import assert from 'node:assert/strict';
import { mkdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { crearGente } from '../../../../suplentes/nube/de-prueba.ts';
import { plano } from '../../../cimientos/nube/comun/nombres.ts';
import type { CloudConfig } from '../../../cimientos/nube/comun/registros.ts';
import { yoDe } from '../../../cimientos/nube/comun/yo.ts';
import { leerConfig } from '../../../cimientos/nube/principal/config.ts';
import { leer } from '../../../cimientos/nube/principal/cuenta.ts';
import { huellaDe, miHuellaCompu } from '../../../cimientos/nube/principal/huellas.ts';
import type { Alta } from '../../../cimientos/nucleo/comun/registros.ts';
import { conPermisos } from '../../../cimientos/nucleo/principal/de-prueba.ts';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import { agregar, losMandados, nombreDeCompu } from './cola.ts';
import { crearAccesos } from './crear.ts';
import { mandarAccesos } from './nube.ts';

const MINUTO = 60_000;
const DIA = 1440 * MINUTO;
/**
 * This one clock drives both the test cloud and each compu, and it only moves when a test adds to
 * it. The tests also share the cloud and the folders, so their order matters: what Ana sends in
 * the second is what the partner reads in the third.
 */
let ahora = Date.now();
const { carpeta, llave, cifrado, ids, pedir } = await crearGente(() => ahora);
const norte = huellaDe(llave, 'empresa', plano('Norte'));
const ALTAS: Record<string, Alta> = {
  '/norte': { empresa: 'Norte, S.A.', identidad: 'Norte' },
  '/prueba': { empresa: 'De prueba', prueba: true },
  '/ejemplo': { empresa: 'E', ejemplo: true },
};
const NORTE = comoTrabajo('/norte');

/** La compu de una persona; lo que haría más tarde, lo hace cuando la prueba quiera. */
function compuDe(archivo: string) {
  // Two calls with the same file name share the queue on disk, but each has its own `estado` and
  // its own pauses in memory.
  const datos = join(carpeta, `datos-${archivo}`);
  mkdirSync(datos, { recursive: true });
  const estado = { sinRed: false, prendido: true, cambios: 0, anuncios: 0 };
  const luego: [ms: number, tarea: () => unknown][] = [];
  const suya = () => leerConfig(join(carpeta, archivo)) as Promise<CloudConfig>;
  // Without network only the address changes, to a local port where the test expects no answer, so
  // sending ends in 'sin red'. `esperarYo` reads with the real address, so who the person is stays
  // known.
  const configNube = async () => ({
    ...(await suya()),
    ...(estado.sinRed && { url: 'http://127.0.0.1:9' }),
  });
  const accesos = crearAccesos({
    datos,
    nube: {
      configNube,
      archivoNube: () => join(carpeta, archivo),
      esperarYo: async () => yoDe(await leer(await suya())),
    },
    leerAlta: async trabajo => ALTAS[trabajo] ?? null,
    prendido: () => estado.prendido,
    // This only counts. The cloud learns nothing until a test calls the `anunciar` below, which is
    // what keeps it asking to wait.
    anunciar: async () => void estado.anuncios++,
    auditoriasParaEquipos: async () => [{ huella: norte, nombre: 'Norte, S.A.' }],
    alCambiar: () => void estado.cambios++,
    luego: (...una) => luego.push(una),
    ahora: () => ahora,
    enLaRed: 'MacBook-de-Ana.local',
  });
  // Reads the raw file, so it throws ENOENT while nothing has ever been written. One test relies
  // on that.
  const cola = () => {
    const leida = readFileSync(join(datos, 'quien_abrio.json'), 'utf8');
    return JSON.parse(leida).eventos as { que: string; cuando: string }[];
  };
  const anunciar = async () => {
    const auditoria = { huella: norte, ejercicio: '2026', carpetas: cifrado('[]') };
    const nombres = { nombre: cifrado('Norte, S.A.'), identidad: cifrado('Norte') };
    const { url, licencia } = await suya();
    await fetch(`${url}/v1/auditorias/anunciar`, {
      method: 'POST',
      headers: {
        Authorization: `Bearer ${licencia.split('.')[0]}`,
        'X-Varemo-Compu': miHuellaCompu(await suya())!,
      },
      body: JSON.stringify({ auditorias: [{ ...auditoria, ...nombres, firma: ids.socio }] }),
    });
  };
  return { ...accesos, estado, luego, cola, anunciar, datos };
}

test('quien la miró antes de que quedara anotada la ve en cuanto la nube contesta', async () => {
  const ana = compuDe('nube-encargada.json');
  assert.equal(await ana.respuestas.accesosDe(NORTE), null);
  await ana.anotarAperturaLocal('/norte');
  await ana.mandarAccesos();
  // The whole batch comes back as waiting, so nothing leaves the queue, yet the view is told once.
  // The second turn of the loop finds no event that isn't waiting, and stops.
  assert.equal(ana.estado.cambios, 1);
  assert.equal((await ana.respuestas.accesosDe(NORTE))!.cuenta, '1');
  // The next test opens the same folder and would find this event still queued.
  await ana.olvidarCola();
});

test('se anota una vez por hora, espera a que la nube sepa quién la lleva y llega con su hora', async () => {
  const ana = compuDe('nube-encargada.json');
  for (const trabajo of ['/prueba', '/ejemplo', '/no está', null])
    await ana.anotarAperturaLocal(trabajo);
  await ana.anotarAperturaLocal('/norte');
  // Still under the hour that joins openings, so the second one is dropped and the first keeps its
  // time. At exactly 60 minutes it would count as another.
  ahora += 59 * MINUTO;
  await ana.anotarAperturaLocal('/norte');
  assert.equal(ana.cola().length, 1);
  conPermisos(join(ana.datos, 'quien_abrio.json'), 0o600);
  const { cuando } = ana.cola()[0]!;

  ana.estado.sinRed = true;
  await ana.mandarAccesos();
  const sinRed = (await ana.respuestas.accesosDe(NORTE))!;
  assert.match(sinRed.porMandar!, /^Sin conexión con Varemo/);
  assert.deepEqual([sinRed.cuenta, sinRed.filas[0]!.quien], ['1', 'Ana Solís']);

  // La nube contesta, pero todavía no sabe que esta compu la lleva.
  await ana.mandarAccesos();
  // `accesosDe` started a send of its own in the background. The wait just above joins it if it is
  // still going, so no attempt without network overlaps with what follows.
  ana.estado.sinRed = false;
  // Each opening left a task to send right away, even the one that was joined. They go, so that
  // `pop` finds only the retries.
  ana.luego.length = 0;
  await ana.mandarAccesos();
  const pausas = [];
  for (let vez = 0; vez < 6; vez++) {
    const [pausa, tarea] = ana.luego.pop()!;
    pausas.push(pausa / MINUTO);
    // The task starts a send without waiting for it. The call on the next line joins that same
    // send, so the following retry is already set when the loop comes round.
    tarea();
    await ana.mandarAccesos();
  }
  // Each pause doubles until the maximum: 1, 2, 4, 8, then 16 cut to 10, and 10 again.
  assert.deepEqual(pausas, [1, 2, 4, 8, 10, 10]);
  // The clock stands still through the loop, so the 30 minutes between announcements never pass
  // and the first is the only one.
  assert.equal(ana.estado.anuncios, 1);
  assert.ok(ana.estado.cambios > 0);
  const apenas = (await ana.respuestas.accesosDe(NORTE))!;
  assert.match(apenas.porMandar!, /se manda solo en unos minutos/);

  await ana.anunciar();
  await ana.alAnunciar();
  assert.deepEqual(ana.cola(), []);
  const { filas, porMandar, error } = (await ana.respuestas.accesosDe(NORTE))!;
  assert.deepEqual([porMandar, error, filas.length], [null, null, 1]);
  assert.match(filas[0]!.detalle, /^En esta compu · /);
  const { dicho } = await pedir('titular', `GET /v1/accesos?empresa=${norte}&dias=2192`);
  // Compared up to the seconds. The clock moved 59 minutes between opening and sending, so using
  // the time of sending would fail here.
  assert.equal(dicho.accesos[0].fecha.slice(0, 19), cuando.slice(0, 19));

  // Abierta otra vez en esa hora, la nube ya la tiene: quien la ve por mandar deja de verla así.
  await ana.anotarAperturaLocal('/norte');
  const antes = ana.estado.cambios;
  await ana.mandarAccesos();
  assert.deepEqual([ana.cola(), ana.estado.cambios], [[], antes + 1]);
});

test('cada quien ve las suyas: el socio que la firma, sí; un auxiliar, ni sin internet', async () => {
  const socio = await compuDe('nube-socio.json').respuestas.accesosDe(NORTE);
  // The row is the one Ana sent in the previous test. The name comes from her `enLaRed`, without
  // `.local` and with spaces for hyphens.
  assert.match(socio!.filas[0]!.detalle, /^En “MacBook de Ana” · /);
  // En la copia de una que no lleva, lo mismo.
  const enSuCopia = (archivo: string) => compuDe(archivo).respuestas.accesosDeCopia(norte);
  assert.deepEqual(await enSuCopia('nube-socio.json'), socio);
  const luis = compuDe('nube-auxiliar.json');
  assert.equal(await luis.respuestas.accesosDeCopia(norte), null);
  await luis.anotarAperturaLocal('/norte');
  assert.equal(await luis.respuestas.accesosDe(NORTE), null);
  // His opening is still queued, and without an answer from the cloud it would be shown. What
  // hides it is knowing that he is an auxiliar.
  luis.estado.sinRed = true;
  assert.equal(await luis.respuestas.accesosDe(NORTE), null);
  assert.match(((await luis.respuestas.accesos()) as { error: string }).error, /no hay conexión/);

  const titular = compuDe('nube.json');
  const todas = await titular.respuestas.accesos();
  assert.ok(todas && 'filas' in todas);
  assert.deepEqual(
    todas.filas.map(una => [una.titulo, una.resumen, una.renglones[0]!.quien]),
    [['Norte, S.A.', '1 persona', 'Ana Solís']],
  );
  titular.estado.prendido = false;
  await titular.anotarAperturaLocal('/norte');
  assert.equal(await titular.respuestas.accesosDe(NORTE), null);
  // Switched off, nothing is written, not even an empty queue. The next test writes in this same
  // folder, so it has to come after.
  assert.throws(titular.cola, /ENOENT/);
});

test('un archivo que no se deja leer no se pisa; lo de otra persona no sale a su nombre', async () => {
  const otra = compuDe('nube.json');
  const archivo = join(otra.datos, 'quien_abrio.json');
  // JSON cut short counts as an empty queue: the opening is noted over it.
  writeFileSync(archivo, '{"eventos": [');
  await otra.anotarAperturaLocal('/norte');
  assert.equal(otra.cola().length, 1);
  await otra.olvidarCola();
  assert.deepEqual(otra.cola(), []);

  const sinPermiso = compuDe('nube-socio.json');
  const suyo = join(sinPermiso.datos, 'quien_abrio.json');
  // A folder in the file's place can't be read at all, which is different from broken content.
  // Noting swallows the failure, sending passes it on, and neither replaces what is there.
  mkdirSync(suyo);
  await sinPermiso.anotarAperturaLocal('/norte');
  await assert.rejects(sinPermiso.mandarAccesos());
  assert.ok(statSync(suyo).isDirectory());
});

test('lo que no dejó pasar un intermediario, y no la nube, espera a la siguiente', async t => {
  const config = (await leerConfig(join(carpeta, 'nube.json'))) as CloudConfig;
  const lote = agregar([], { que: 'abrio', empresa: norte, compu: norte }, ahora);
  // The mock reads this variable on each call, so changing it changes the answer. The same 400
  // keeps the batch if it is a web page, and discards it if it is JSON with `error`.
  let contesta = new Response('<h1>Bad Request</h1>', { status: 400 });
  t.mock.method(globalThis, 'fetch', async () => contesta);
  assert.equal(await mandarAccesos(config, lote), 'falló');
  contesta = Response.json({ error: 'No.' }, { status: 400 });
  assert.equal(await mandarAccesos(config, lote), 'no sirven');
});

test('de lo anotado sale sólo lo que la nube recibió, lo que nunca va a recibir y lo que ya esperó de más', () => {
  const uno = { que: 'abrio', empresa: norte, compu: norte } as const;
  const hace = (dias: number) => new Date(ahora - dias * DIA).toISOString();
  // The 2193-day event gets in because age is only checked on what was already queued. The next
  // `agregar` drops it, past 2192 days, and four remain: 8, 2, 1 and 0 days old.
  const tres = [8, 2, 1, 0].reduce(
    (antes, dias) => agregar(antes, { ...uno, cuando: hace(dias) }, ahora),
    agregar([], { ...uno, cuando: hace(2193) }, ahora),
  );
  assert.equal(tres.length, 4);
  const salen = (salida: Parameters<typeof losMandados>[1]) =>
    losMandados(tres, salida, ahora).map(({ cuando }) => tres.findIndex(t => t.cuando === cuando));
  // Place 2 was received. Place 0 was told to wait, but its 8 days exceed the 7 allowed. Places 1
  // and 3 go on waiting.
  assert.deepEqual(salen({ esperan: [0, 1, 3] }), [0, 2]);
  assert.deepEqual(salen('no sirven'), [0, 1, 2, 3]);
  assert.deepEqual([salen('sin red'), salen('falló')], [[], []]);
  assert.equal(agregar(tres, { ...uno, empresa: 'otra cosa' }, ahora).length, 4);
  assert.equal(agregar(tres, { ...uno, que: 'borro' }, ahora).length, 5);

  // The new event needs another compu, or it would be joined to these. With 1001 the oldest place
  // goes, so the list starts at id 1.
  const muchos = Array.from({ length: 1000 }, (_, i) => ({ ...tres[3]!, id: String(i) }));
  const tope = agregar(muchos, { ...uno, compu: 'a'.repeat(32) }, ahora);
  assert.deepEqual([tope.length, tope[0]!.id], [1000, '1']);
  assert.deepEqual(['MacBook-de-Ana.local', 'compu_del--socio.LAN', '___'].map(nombreDeCompu), [
    'MacBook de Ana',
    'compu del socio',
    'Una compu',
  ]);
});
