import assert from 'node:assert/strict';
import { test } from 'node:test';
import { crearExtension } from './extension.ts';
import type { Protocolo, Suceso } from './navegador/protocolo.ts';

const OYENTES = { avisoPicado() {}, cambioElUso() {} };
/** La última es la que se acaba de cargar: las de antes siguen ahí un momento. */
const encendidas = (cargas: number) => ({
  targetInfos: Array.from({ length: cargas }, (_, i) => ({
    type: 'service_worker',
    url: '//suya/',
    targetId: String(i + 1),
  })),
});

test('si la extensión no cargó una vez, lo que sigue la vuelve a cargar', async () => {
  let cargas = 0;
  const contesta: Record<string, () => object> = {
    'Extensions.loadUnpacked'() {
      if (++cargas === 1) throw new Error('ocupado');
      return { id: 'suya' };
    },
    'Target.getTargets': () => encendidas(cargas),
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
  let cargas = 0;
  let caidas = 0;
  const contesta: Record<string, (datos: { targetId: string }, de: string) => object> = {
    'Extensions.loadUnpacked': () => ({ id: 'suya', cargas: ++cargas }),
    'Target.getTargets': () => encendidas(cargas),
    'Target.attachToTarget': ({ targetId }) => ({ sessionId: targetId }),
    'Runtime.evaluate': (_, de) => ({ result: { value: Number(de) } }),
  };
  const protocolo = {
    pedir: async (metodo: string, datos: { targetId: string }, de = '') =>
      caidas > 0 && de === '1' ? new Promise(() => {}) : (contesta[metodo]?.(datos, de) ?? {}),
    alSuceso: (f: (suceso: Suceso) => void) => void alSuceso.push(f),
  } as unknown as Protocolo;
  const { correr } = crearExtension(protocolo, '', OYENTES, () => caidas++);
  assert.equal(await correr('escritorio.segundosSinUso()'), 1);
  const seCae = () => {
    for (const f of alSuceso) f({ metodo: 'Inspector.targetCrashed', datos: {}, sesion: '1' });
  };
  seCae();
  assert.deepEqual([await correr('escritorio.segundosSinUso()'), caidas], [2, 1]);
  // Si sólo no contestaba, se cae hasta que ya hay otra: con ésa se sigue.
  seCae();
  assert.deepEqual([await correr('escritorio.segundosSinUso()'), caidas], [2, 2]);
});
