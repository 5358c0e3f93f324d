import assert from 'node:assert/strict';
import { PassThrough } from 'node:stream';
import { test } from 'node:test';
import { abrirPagina } from '../pagina_de_prueba.ts';
import { escribir, leer, mide } from './cbor.ts';
import { hablar } from './protocolo.ts';

const DATOS = {
  texto: 'La auditoría de «Ñandú» 会计 😀',
  largo: 'ñ'.repeat(70_000),
  numeros: [0, 23, 24, 255, 70_000, 2 ** 31 - 1, 2 ** 31, 2 ** 45, -1, -25, -(2 ** 40), 0.5, -1.25],
  otros: [true, false, null, [], {}, ''],
  archivo: Buffer.from([0, 255, 0x9f, 0xbf, 10]),
};

test('lo que se manda llega igual, aunque el tubo lo parta donde sea', async () => {
  const [ida, vuelta] = [new PassThrough(), new PassThrough()];
  const protocolo = hablar(ida, vuelta);
  const sucesos: string[] = [];
  protocolo.alSuceso(({ metodo }) => sucesos.push(metodo));
  let pedido = Buffer.alloc(0);
  ida.on('data', (parte: Buffer) => {
    pedido = Buffer.concat([pedido, parte]);
    if (pedido.length < mide(pedido)) return;
    const { id, params } = leer(pedido);
    const dicho = Buffer.concat([
      ...escribir({ method: 'antes', params: {} }),
      ...escribir({ id, result: params }),
      ...escribir({ method: 'después', params: {} }),
    ]);
    const cortes = [0, 1, 5, 8, 40, 41, 90_000, dicho.length - 1, dicho.length];
    for (const [i, hasta] of cortes.slice(1).entries())
      vuelta.write(dicho.subarray(cortes[i], hasta));
  });
  assert.deepEqual(await protocolo.pedir('eco', { ...DATOS, nada: undefined }), DATOS);
  await new Promise(setImmediate);
  assert.deepEqual(sucesos, ['antes', 'después']);
});

test('el navegador entiende lo mismo', async t => {
  const pagina = await abrirPagina({ seDeja: true });
  t.after(pagina.cerrar);
  const { archivo, ...datos } = DATOS;
  assert.deepEqual(await pagina.ver(`(${JSON.stringify(datos)})`), datos);
});
