import assert from 'node:assert/strict';
import { test } from 'node:test';
import { crearExtension } from './extension.ts';
import type { Protocolo } from './navegador/protocolo.ts';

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
  const { correr } = crearExtension(protocolo, '', { avisoPicado() {}, cambioElUso() {} });
  await assert.rejects(correr('escritorio.notificar()'), /ocupado/);
  assert.equal(await correr('escritorio.notificar()'), 7);
});
