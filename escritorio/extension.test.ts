import assert from 'node:assert/strict';
import { test } from 'node:test';
import { crearExtension } from './extension.ts';
import type { Protocolo, Suceso } from './navegador/protocolo.ts';

const OYENTES = { avisoPicado() {}, cambioElUso() {} };

test('si la extensión no cargó una vez, lo que sigue la vuelve a cargar', async () => {
  let cargas = 0;
  const contesta: Record<string, () => object> = {
    'Extensions.loadUnpacked'() {
      if (++cargas === 1) throw new Error('ocupado');
      return { id: 'suya' };
    },
    'Target.getTargets': () => ({ targetInfos: [{ type: 'service_worker', url: '//suya/' }] }),
    'Target.attachToTarget': () => ({ sessionId: 's' }),
    'Runtime.evaluate': () => ({ result: { value: 7 } }),
  };
  const protocolo = {
    pedir: async (metodo: string) => contesta[metodo]?.() ?? {},
    alSuceso() {},
  } as unknown as Protocolo;
  const { correr } = crearExtension(protocolo, '', OYENTES, () => {});
  await assert.rejects(correr('escritorio.notificar()'), /ocupado/);
  assert.equal(await correr('escritorio.notificar()'), 7);
});

test('la que se cae ya no contesta: lo que sigue la vuelve a cargar, y se sabe que se cayó', async () => {
  const alSuceso: ((suceso: Suceso) => void)[] = [];
  let sesion = 0;
  let caidas = 0;
  const contesta: Record<string, () => object> = {
    'Extensions.loadUnpacked': () => ({ id: 'suya' }),
    'Target.getTargets': () => ({ targetInfos: [{ type: 'service_worker', url: '//suya/' }] }),
    'Target.attachToTarget': () => ({ sessionId: String(++sesion) }),
    'Runtime.evaluate': () => ({ result: { value: sesion } }),
  };
  const protocolo = {
    pedir: async (metodo: string, _: object, de = '') =>
      caidas > 0 && de === '1' ? new Promise(() => {}) : (contesta[metodo]?.() ?? {}),
    alSuceso: (f: (suceso: Suceso) => void) => void alSuceso.push(f),
  } as unknown as Protocolo;
  const { correr } = crearExtension(protocolo, '', OYENTES, () => caidas++);
  assert.equal(await correr('escritorio.segundosSinUso()'), 1);
  for (const f of alSuceso) f({ metodo: 'Inspector.targetCrashed', datos: {}, sesion: '1' });
  assert.deepEqual([await correr('escritorio.segundosSinUso()'), caidas], [2, 1]);
});
