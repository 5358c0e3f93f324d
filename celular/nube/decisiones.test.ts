/*
 * Tests `crearDecisiones` with real encryption and hand-made versions of what surrounds it. The
 * first test follows a withdrawal the cloud refused, from before the cloud mentions the decision
 * until it stops mentioning it; the second opens the two bodies that `decidir` prepares and
 * compares their hour. Only the members each path touches are supplied, so a new call inside
 * `crearDecisiones` may need one more here.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Contenido, Vista } from '../copia/registros.ts';
import { abrirPieza, cifrarPieza, enLetra, llavesDe } from './cifrado.ts';
import { crearDecisiones } from './decisiones.ts';
import type { Emparejado, PorMandar } from './guardado.ts';
import { RETIRAR, type Salida } from './salida.ts';

/** Un celular que todavía no guarda nada. */
function sinNadaGuardado() {
  // The answer comes in a later turn, because the caller sets `onsuccess` after receiving the
  // request.
  const pedido = (result?: unknown) => {
    const suyo = { result, onsuccess: () => {} };
    setImmediate(() => suyo.onsuccess());
    return suyo;
  };
  // `get` answers undefined for any key and there is no `put`, so nothing that `mias` tries to
  // keep can be read back later.
  const transaction = () => {
    const suya = { objectStore: () => ({ get: () => pedido() }), oncomplete: () => {} };
    setImmediate(() => suya.oncomplete());
    return suya;
  };
  Object.assign(globalThis, { indexedDB: { open: () => pedido({ transaction }) } });
}

test('lo que ya no se pudo retirar se dice en cuanto la nube cuenta de eso, aunque antes se lea lo guardado', async () => {
  sinNadaGuardado();
  const decision = await llavesDe(new Uint8Array(32));
  const id = 'd'.repeat(32);
  // The heading has to repeat the `epoca` and `id` of the entry below: with others the piece does
  // not open, and the decision drops out of the list.
  const pieza = await cifrarPieza(decision, { t: 'decision', e: 1, d: id }, '{"tipo":"aprobar"}');
  let dice: object[] = [{ id, epoca: 1, estado: 'aplicada', pieza }];
  // Its own id, 'r', is not the decision's. `juntar` matches it through `cuerpo.id`, but forgets
  // it by 'r'.
  const negada = { id: 'r', ruta: RETIRAR, cuerpo: { id }, cuando: '', error: 'Ya se aplicó.' };
  const esperan = new Map<string, PorMandar>([['r', negada]]);
  const salida = {
    esperan: async () => [...esperan.values()],
    mandarLoQueEspera: async () => {},
    olvidar: async (una: string) => esperan.delete(una),
  } as unknown as Salida;
  const { mias, miasGuardadas } = crearDecisiones(
    { llaves: { decision }, yo: { epoca: 1 } } as Emparejado,
    {
      conteos: { queDice: async () => '' },
      hablar: async () => ({ decisiones: dice }),
      laUltima: async () => null,
      salida,
    },
  );
  // Lo guardado es de antes de decidirla.
  assert.deepEqual((await miasGuardadas()).decisiones, []);
  // The refusal is still waiting because the stored read passes `deHoy` as null, and then `juntar`
  // forgets nothing. Now the cloud's state stays, with the mark added.
  const [una] = (await mias()).decisiones;
  assert.deepEqual([una?.estado, una?.no_se_retiro], ['aplicada', true]);
  // The cloud no longer lists it. With a fresh answer in hand, that is when the refusal is
  // dropped.
  dice = [];
  await mias();
  assert.equal(esperan.size, 0);
});

test('la hora del celular sólo va en lo que tuvo que esperar a la señal', async () => {
  const decision = await llavesDe(new Uint8Array(32));
  const horas: unknown[] = [];
  // Gets both versions of one decision: first the one that would wait for signal, then the one
  // that goes out now.
  const mandar = async (...dichas: PorMandar[]) => {
    for (const { cuerpo, cuando, id } of dichas) {
      const pieza = await abrirPieza(decision, String(cuerpo.pieza), {
        t: 'decision',
        e: 1,
        d: id,
      });
      horas.push(JSON.parse(enLetra(pieza)).hora === cuando);
    }
    return { ok: true };
  };
  const { decidir } = crearDecisiones(
    { llaves: { decision }, yo: { epoca: 1, persona: { id: 'p1' } } } as Emparejado,
    { salida: { mandar } as unknown as Salida } as Parameters<typeof crearDecisiones>[1],
  );
  await decidir({} as Vista, {} as Contenido, 'd'.repeat(32));
  // In argument order: the waiting body carries the phone's hour, equal to `cuando`; the immediate
  // one carries an empty hour, so the comparison gives false.
  assert.deepEqual(horas, [true, false]);
});
