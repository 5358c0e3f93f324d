import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { abrirNube } from '../../../../suplentes/nube/servidor.ts';
import type { FirmQualityChange } from '../../../calidad/despacho/comun/registros.ts';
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

const NORTE = 'Comercial Norte infló sus ventas.';
/** Uno de cada uno, con un cliente en cada texto que alguien escribe. */
const TODOS: { [T in FirmQualityChange['tipo']]: Extract<FirmQualityChange, { tipo: T }> } = {
  matriz_valorar: { tipo: 'matriz_valorar', riesgo: 'r1', valor: 'alto', respuesta: NORTE },
  matriz_riesgo: {
    tipo: 'matriz_riesgo',
    componente: 'etica',
    texto: NORTE,
    valor: 'alto',
    respuesta: NORTE,
  },
  matriz_aprobar: { tipo: 'matriz_aprobar', huella: '9f', conclusion: NORTE },
  sortear: { tipo: 'sortear' },
  ciclo: { tipo: 'ciclo', anios: 2 },
  inspeccion_asignar: { tipo: 'inspeccion_asignar', id: 'I1', inspector: 'p1' },
  inspeccion_concluir: {
    tipo: 'inspeccion_concluir',
    id: 'I1',
    respuestas: {},
    hallazgos: [{ texto: NORTE, deficiencia: true }],
    conclusion: NORTE,
  },
  deficiencia: { tipo: 'deficiencia', texto: NORTE, origen: 'queja' },
  deficiencia_causa: {
    tipo: 'deficiencia_causa',
    id: 'D1',
    causa: NORTE,
    por_que_aqui: NORTE,
    grave: true,
    generalizada: false,
  },
  deficiencia_accion: {
    tipo: 'deficiencia_accion',
    id: 'D1',
    texto: NORTE,
    responsable: 'p1',
    para: '2027-03-01',
  },
  deficiencia_prueba: { tipo: 'deficiencia_prueba', id: 'D1', texto: NORTE, funciono: true },
  consulta: {
    tipo: 'consulta',
    tema: NORTE,
    a_quien: NORTE,
    conclusion: NORTE,
    implementacion: NORTE,
  },
  independencia: { tipo: 'independencia', anio: '2026' },
  amenaza: { tipo: 'amenaza', clase: 'amenaza', categoria: 'familiaridad', texto: NORTE },
  amenaza_decidir: { tipo: 'amenaza_decidir', id: 'A1', decision: 'aceptable', texto: NORTE },
  evaluacion: {
    tipo: 'evaluacion',
    anio: '2026',
    conclusion: 'a',
    fundamento: NORTE,
    acciones: NORTE,
  },
  tutor: { tipo: 'tutor', respuestas: [] },
};

test('de todo lo que alguien escribe para la calidad de su despacho, nada con un cliente sale sin revisarse', async () => {
  const config = (await leerConfig(nube.config))!;
  let revisados = 0;
  const mandar = crearMandarEscrito({
    async programa(_, __, { entrada = '' } = {}) {
      const { escrito } = JSON.parse(entrada) as { escrito: [string, string][] };
      revisados = escrito.filter(([, texto]) => texto === NORTE).length;
      const quitar = [{ que: 'Comercial Norte', porque: 'es un cliente' }];
      return { codigo: 0, salida: JSON.stringify({ ok: false, quitar }) };
    },
    nombres: async () => [],
    anotar() {},
  });
  for (const cambio of Object.values(TODOS)) {
    const escritos = JSON.stringify(cambio).split(NORTE).length - 1;
    revisados = 0;
    const { datos } = await mandar(config, '/v1/despacho/calidad', cambio);
    assert.equal(revisados, escritos, cambio.tipo);
    if (escritos > 0) assert.match(String(datos?.error), /Quita “Comercial Norte”/, cambio.tipo);
  }
});
