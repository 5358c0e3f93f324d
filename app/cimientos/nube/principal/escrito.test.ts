import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { abrirNube } from '../../../../suplentes/nube/servidor.ts';
import { carpetaPasajera } from '../../nucleo/principal/archivos.ts';
import { leerConfig } from './config.ts';
import { crearMandarEscrito } from './escrito.ts';

const nube = await abrirNube(carpetaPasajera());
after(() => nube.cerrar());

test('lo que escribió alguien llega a la nube sólo si se revisó y no trae nada de un cliente', async () => {
  const config = (await leerConfig(nube.config))!;
  const revisado: [campo: string, texto: string][] = [];
  let contesta = '';
  const mandar = crearMandarEscrito({
    async programa(_, args, { entrada = '' } = {}) {
      assert.deepEqual(args.slice(-2), ['--cliente', 'Norte']);
      const { escrito, gente } = JSON.parse(entrada);
      assert.ok(gente.includes('Rosa Peña'));
      revisado.push(...escrito);
      return { codigo: 0, salida: contesta };
    },
    nombres: async () => ['--cliente', 'Norte'],
    anotar() {},
  });
  const anotar = async (cambio: object) => {
    const { codigo, datos } = await mandar(config, '/v1/despacho/calidad', cambio);
    return [codigo, datos?.error ?? null];
  };
  const texto = 'Su contadora es mi hermana.';
  const amenaza = { tipo: 'amenaza', clase: 'amenaza', categoria: 'familiaridad', texto };
  const hallado = { que: 'Norte', porque: 'es el nombre de un cliente' };
  contesta = JSON.stringify({ ok: false, quitar: [hallado] });
  const [codigo, error] = await anotar(amenaza);
  assert.equal(codigo, 400);
  assert.match(String(error), /Quita “Norte” \(es el nombre de un cliente\)\.$/);
  contesta = 'Traceback';
  assert.match(String((await anotar(amenaza))[1]), /no pudo revisar/);
  assert.equal(nube.datos.despacho.calidad?.amenazas.length ?? 0, 0);

  contesta = '{"ok": true}';
  assert.deepEqual(await anotar(amenaza), [200, null]);
  assert.deepEqual(revisado, Array(3).fill(['texto', texto]));
  // Lo que se elige de una lista no espera a ningún programa.
  assert.deepEqual(await anotar({ tipo: 'ciclo', anios: 2 }), [200, null]);
  assert.equal(revisado.length, 3);
  // Lo que trae una lista también está escrito.
  await anotar({ tipo: 'inspeccion_concluir', hallazgos: [{ texto, deficiencia: true }] });
  assert.equal(revisado.length, 4);
});
