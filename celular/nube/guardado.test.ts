/*
 * Runs the cloud modules over an in-memory IndexedDB that can lose its next requests, with the
 * network's answers scripted by the tests, to check that counts and copies survive failed reads, a
 * changed key, no signal and damaged entries. `guarda` is the shared state: `transaction` fills
 * its `cajas`, `pedido` uses up its `pierde`, and `beforeEach` resets both. The losses have to be
 * set after the test has stored its own data, or that writing would be what gets lost. The checks
 * look at what is still stored, what went out or what came back.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { claveDe, type MiDecision, type Vista } from '../copia/registros.ts';
import { cifrarPieza, llavesDe, nombrePieza } from './cifrado.ts';
import { crearConteos } from './conteos.ts';
import { crearCopias } from './copias.ts';
import { deLaNube } from './de_la_nube.ts';
import { type Emparejado, type PorMandar, poner, todos } from './guardado.ts';
import { CONTEOS, crearHablar } from './hablar.ts';

/** Lo que guarda el navegador, y cuántas peticiones más va a perder: al despertar, un celular pierde las que iban. */
const guarda = { cajas: new Map<string, Map<string, unknown>>(), pierde: 0 };

/**
 * Whether it is lost is decided when the request is made, and each loss uses up one: with `pierde`
 * at 2, the next two fail and the third works. The first comparison keeps the counter from going
 * below zero.
 */
function pedido(hacer: () => unknown) {
  const pierde = guarda.pierde > 0 && guarda.pierde-- > 0;
  const error = Object.assign(new Error('Connection lost.'), { name: 'UnknownError' });
  const suyo = { result: undefined as unknown, error, onsuccess() {}, onerror() {} };
  // Waits a turn so the caller can set its handlers. A lost request never runs `hacer`, so a lost
  // write changes nothing in the box.
  setImmediate(() => {
    if (pierde) return suyo.onerror();
    suyo.result = hacer();
    suyo.onsuccess();
  });
  return suyo;
}

/**
 * A box is created the first time it is named and stays in `guarda`, so a later transaction finds
 * what an earlier one left.
 */
function transaction(nombre: string) {
  const caja = guarda.cajas.get(nombre) ?? new Map<string, unknown>();
  guarda.cajas.set(nombre, caja);
  const suya = {
    oncomplete() {},
    objectStore: () => ({
      get: (clave: string) => pedido(() => caja.get(clave)),
      getAll: () => pedido(() => [...caja.values()]),
      put: (valor: unknown, clave: string) => pedido(() => caja.set(clave, valor)),
      delete: (clave: string) => pedido(() => caja.delete(clave)),
      clear: () => pedido(() => caja.clear()),
    }),
  };
  // A timer, not `setImmediate`, to leave room for the requests to answer first. It completes even
  // when one of them was lost.
  setTimeout(() => suya.oncomplete(), 2);
  return suya;
}

// `open` makes its own request instead of using `pedido`, so opening never uses up a loss.
// `Object.assign` changes `guarda` in place, since the functions above read that same object.
beforeEach(() => {
  const open = () => {
    const suyo = { result: { transaction }, onsuccess() {} };
    setImmediate(() => suyo.onsuccess());
    return suyo;
  };
  Object.assign(globalThis, { indexedDB: { open } });
  Object.assign(guarda, { cajas: new Map(), pierde: 0 });
});

/**
 * The 32 key bytes are all the `epoca` number: the same epoch gives the same keys again, and
 * another epoch gives keys that cannot open the earlier pieces.
 */
const emparejado = async (id = 'p1', epoca = 1) => {
  const suya = await llavesDe(new Uint8Array(32).fill(epoca));
  const llaves = { conteo: suya, decision: suya, vista: suya };
  return { acceso: 'a', llaves, yo: { epoca, persona: { id } } } as unknown as Emparejado;
};

test('lo contado sigue en el celular al cambiar la llave, aunque al despertar no se deje leer', async () => {
  const uno = { id: 'c1', ruta: CONTEOS, cuerpo: {}, cuando: '' } satisfies PorMandar;
  const negar = async () => Response.json({ error: 'No.', razon: 'cambio_llave' }, { status: 401 });
  const antes = globalThis.fetch;
  Object.assign(globalThis, { fetch: negar });
  try {
    // One loss and then two, to tell a read that works on a second try from one that does not work
    // at all.
    for (const pierde of [1, 2]) {
      await poner('porMandar', 'c1', uno);
      guarda.pierde = pierde;
      const dichas: string[] = [];
      const hablar = crearHablar(await emparejado(), frase => void dichas.push(frase));
      await assert.rejects(hablar('GET', '/v1/decisiones'));
      assert.deepEqual(
        (await todos('porMandar')).map(({ id }) => id),
        ['c1'],
      );
      // Si de plano no se pudo, se dice a la siguiente.
      assert.equal(dichas.length, pierde === 1 ? 1 : 0);
    }
  } finally {
    // Put back even when a check fails; otherwise the later tests would start with this refusing
    // `fetch`.
    Object.assign(globalThis, { fetch: antes });
  }
});

test('lo ya contado de un almacén no se olvida porque una vez no se deje leer', async () => {
  const { recordar, yaContado } = crearConteos(await emparejado(), async () => null);
  const conto = (renglon: number) => ({ toma: 't1', cuando: '', renglon, contado: '7' });
  await recordar(conto(1), '');
  // Rows 2 and 3 are recorded while requests are being lost. They are not checked, since their own
  // writing may fail; what matters is that row 1 is not overwritten as if nothing had been there.
  for (const pierde of [1, 2]) {
    guarda.pierde = pierde;
    await recordar(conto(1 + pierde), '');
  }
  const { renglones } = await yaContado('t1');
  assert.equal(renglones[1], '7');
});

test('lo que se contó con la llave de antes sale cuando esa persona vuelve, aunque la primera vez no se deje leer', async t => {
  const salieron: string[] = [];
  let cambio = true;
  // While `cambio` is true, every request is refused for the changed key. After that, only the ids
  // of counts sent are noted.
  t.mock.method(globalThis, 'fetch', async (ruta: string, { body }: RequestInit) => {
    if (cambio) return Response.json({ error: 'No.', razon: 'cambio_llave' }, { status: 401 });
    if (ruta === CONTEOS) salieron.push(JSON.parse(String(body)).id);
    return Response.json({ ok: true, decisiones: [] });
  });
  const entra = async (id: string, epoca: number) =>
    deLaNube(await emparejado(id, epoca), () => {});
  const luis = await emparejado('luis');
  // Encrypted with the keys of epoch 1, while luis comes back with epoch 3, so the old keys are
  // needed to make sense of it.
  const { nuevo } = crearConteos(luis, async () => null);
  const vista = { empresa: 'e', compu: 'c' } as Vista;
  const uno = await nuevo(vista, { toma: 't', cuando: '', renglon: 1, contado: '7' }, '');
  await poner('porMandar', uno.id, uno);
  // La llave cambia dos veces: la segunda, el celular lo trae otra persona.
  await assert.rejects((await entra('luis', 1)).mias());
  // Ana comes in between with epoch 2: luis's count must neither go out as hers nor be lost.
  await assert.rejects((await entra('ana', 2)).mias());
  cambio = false;
  const deNuevo = await entra('luis', 3);
  // Two losses make the first `mias` fail. The next one has to pick the count up again, so a
  // failed attempt must not mark it as done.
  guarda.pierde = 2;
  await assert.rejects(deNuevo.mias());
  await deNuevo.mias();
  // The whole list is compared, so sending it twice would fail as well.
  assert.deepEqual(salieron, [uno.id]);
});

test('lo contado que no ha salido sigue aquí sin señal, y si se quita el celular cuando ya cambió la llave', async t => {
  let llega = false;
  t.mock.method(globalThis, 'fetch', async () => {
    // A `TypeError` is how `fetch` reports that the network failed, unlike an answer with status
    // 401.
    if (!llega) throw new TypeError('Failed to fetch');
    return Response.json({ error: 'No.', razon: 'cambio_llave' }, { status: 401 });
  });
  const de = await emparejado();
  const conteo = { toma: 't', cuando: '', renglon: 1, contado: '7' };
  const { nuevo } = crearConteos(de, async () => null);
  const uno = await nuevo({ empresa: 'e', compu: 'c' } as Vista, conteo, '');
  await poner('porMandar', uno.id, uno);
  const { otraVez, quitar } = deLaNube(de, () => {});
  // Without signal this must finish without throwing, and the entry must stay.
  await otraVez({ id: uno.id } as MiDecision);
  llega = true;
  // Whether `quitar` rejects is not what is tested here; what counts is that the entry is still
  // stored afterwards.
  await quitar().catch(() => {});
  assert.deepEqual(
    (await todos('porMandar')).map(({ id }) => id),
    [uno.id],
  );
});

test('lo contado que se dañó en el celular no detiene lo demás que espera', async t => {
  const salieron: string[] = [];
  t.mock.method(globalThis, 'fetch', async (ruta: string, { body }: RequestInit) => {
    if (ruta === CONTEOS) salieron.push(JSON.parse(String(body)).id);
    return Response.json({ ok: true, decisiones: [] });
  });
  const de = await emparejado();
  const vista = { empresa: 'e', compu: 'c' } as Vista;
  const conto = { toma: 't', cuando: '', renglon: 1, contado: '7' };
  const uno = await crearConteos(de, async () => null).nuevo(vista, conto, '');
  // La nube no lo aceptó, y esa auditoría la lleva ahora otra compu.
  const cuerpo = { ...uno.cuerpo, pieza: 'dañada' };
  // Stored before the good one, so it comes first out of `getAll`: if its unreadable piece stopped
  // the round, the good one would never go out.
  await poner('porMandar', 'd', { ...uno, id: 'd', cuerpo, error: 'No.', intento: '2020-01-01' });
  await poner('porMandar', uno.id, uno);
  const lista = { vistas: [{ ...vista, compu: 'otra' }] };
  await poner('sabido', 'lista', { lista } as never);
  await deLaNube(de, () => {}).mias();
  // Asks only that the good one went out; what becomes of 'd' is left open.
  assert.ok(salieron.includes(uno.id));
});

test('la auditoría que su compu volvió a mandar se abre aunque la lista que se ve sea de hace un minuto', async () => {
  const { llaves, yo } = await emparejado();
  const vista = { empresa: 'e', ejercicio: '2026', compu: 'c', epoca: 1, version: 1, hora: '' };
  const de = { e: 1, a: 'e', j: '2026', c: 'c' };
  const suya = { t: 'nota', ...de } as const;
  // The name comes from the key, the heading and the text, so the manifest and the answer below
  // must use this same one for the note to be found.
  const nota = await nombrePieza(llaves.vista, suya, new TextEncoder().encode('De hoy'));
  const archivos = [{ ruta: 'nota.md', tipo: 'nota', piezas: [nota] }];
  const manifiesto = (v: number) =>
    cifrarPieza(llaves.vista, { t: 'manifiesto', ...de, v }, JSON.stringify({ archivos }));
  // Plays a cloud that has moved on: the list says version 2, asking for version 1 gives `cambio`
  // and no pieces, and any other request gets the version 2 manifest with its note.
  const { abrir } = crearCopias(
    async (_metodo, ruta, cuerpo = {}) => {
      if (ruta === '/v1/vistas') return { vistas: [{ ...vista, version: 2 }] };
      if (cuerpo.version === 1) return { cambio: true, piezas: {} };
      const pieza = await cifrarPieza(llaves.vista, suya, 'De hoy');
      return { piezas: { manifiesto: await manifiesto(2), [nota]: pieza } };
    },
    llaves,
    yo,
  );
  const abre = async () => {
    const { vista: suya, archivos } = await abrir(vista as Vista);
    return [suya.version, archivos];
  };
  // It was asked to open version 1, and the view that comes back says 2, with the files of that
  // version.
  assert.deepEqual(await abre(), [2, { 'nota.md': 'De hoy' }]);
  // Aunque aquí esté entera una de días antes.
  await poner('sabido', 'copias', {
    versiones: {},
    enteras: { [claveDe(vista as Vista)]: { ...vista, version: 0 } as Vista },
  });
  // The key is the audit's and its version, here 0. This older copy, marked as whole, must not be
  // shown in place of version 2.
  await poner('piezas', `${claveDe(vista as Vista)}/0`, await manifiesto(0));
  assert.deepEqual(await abre(), [2, { 'nota.md': 'De hoy' }]);
});
