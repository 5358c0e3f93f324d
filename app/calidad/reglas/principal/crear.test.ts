// Las reglas del despacho, contra la nube suplente.
import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { abrirNube } from '../../../../suplentes/nube/servidor.ts';
import { leerConfig } from '../../../cimientos/nube/principal/config.ts';
import { leer } from '../../../cimientos/nube/principal/cuenta.ts';
import { conJson } from '../../../cimientos/nube/principal/pedir.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { RAIZ } from '../../../cimientos/nucleo/principal/lugares.ts';
import type { CambioDeReglas } from '../comun/registros.ts';
import { vistaReglas } from '../comun/vista.ts';
import { cambioDe, crearReglasDelDespacho, deVaremo } from './crear.ts';

const nube = await abrirNube(carpetaPasajera());
after(() => nube.cerrar());
const suyas = deVaremo(RAIZ);
/**
 * Takes the place of the local save for everyone built with `de`, so it gathers the accepted
 * changes of all of them together.
 */
const guardadas: unknown[] = [];
const de = async (quien: string) => {
  // The suffix takes the place of '.json' in the config path: '-auxiliar.json' leads to the
  // neighbouring file of another person, while '.json' leaves the path as it was.
  const config = (await leerConfig(nube.config.replace('.json', quien)))!;
  const { guardarReglas } = crearReglasDelDespacho({
    configNube: async () => config,
    guardarReglas: async politicas => void guardadas.push(politicas),
    mandarEscrito: conJson,
    deVaremo: () => suyas,
    copiaApagada: () => true,
  });
  return {
    guardar: async (cambio: CambioDeReglas) => guardarReglas(cambio),
    // Asks the cloud for the account again instead of reusing the answer to a save, so a view
    // shows what really arrived there.
    vista: async () => vistaReglas((await leer(config)).datos!, suyas),
  };
};

test('lo que cambia el titular lo ven todos, con quién y cuándo; a los demás no les toca', async () => {
  const [titular, auxiliar] = [await de('.json'), await de('-auxiliar.json')];
  const arranca = (await auxiliar.vista()).reglas!;
  assert.deepEqual(
    [arranca.aprobarPlaneacion, arranca.fijarVersion, arranca.filtrosPolizas, arranca.puede],
    [false, false, true, false],
  );
  const parametros = { global: { Ventas: [0.5, 1] as const }, trivial_sobre: 'la global' as const };
  const [senal] = suyas.pesos!.senales;
  // Each change goes in its own request. The last one sends null for a phrase saved just before,
  // which withdraws it, so only 'hallazgo' remains as the office's own.
  const cambios: CambioDeReglas[] = [
    { aprobar_planeacion: true },
    { parametros },
    { puntaje: { pesos: { [senal!.senal]: 0 }, alto: 30 } },
    { frases: { hallazgo: 'Se encontró que [lo que pasó].', recomendacion: 'Conviene [eso].' } },
    { frases: { recomendacion: null } },
  ];
  for (const cambio of cambios) {
    const quedo = await titular.guardar(cambio);
    // Besides failing on an error, this narrows the type so that `sinCopia` can be read. Only the
    // first change turns on the approval; in the other four both sides of the comparison below are
    // undefined.
    assert.ok('ok' in quedo);
    // Lo que el socio va a aprobar, sin la copia no lo ve.
    assert.equal(quedo.sinCopia, cambio.aprobar_planeacion);
  }
  // The local save is not awaited by `guardarReglas`, but its push runs as soon as it is called,
  // so all five are already in the list here.
  assert.equal(guardadas.length, 5);

  const { reglas, frases } = await auxiliar.vista();
  assert.deepEqual([reglas!.aprobarPlaneacion, reglas!.quien], [true, 'Rosa Peña']);
  assert.deepEqual(
    reglas!.parametros!.renglones.map(({ que, cuanto }) => `${que}: ${cuanto}`),
    ['Global, sobre ventas: de 0.5 % a 1 %', 'El trivial se calcula sobre: la global'],
  );
  // Only the first signal's weight was sent, as 0, so the second must still show the shipped
  // weight.
  const { alto, altoVaremo, senales, delDespacho } = reglas!.puntaje!;
  assert.deepEqual(
    [alto, altoVaremo, senales[0]!.peso, senales[1]!.peso, delDespacho],
    [30, suyas.pesos!.alto, 0, suyas.pesos!.senales[1]!.peso, true],
  );
  assert.deepEqual(
    frases!.lista.filter(({ propia }) => propia).map(({ clave }) => clave),
    ['hallazgo'],
  );

  // The change is well formed and passes `cambioDe`; the refusal comes from the cloud's answer,
  // and nothing is saved locally.
  assert.match(String((await auxiliar.guardar({ fijar_version: true })).error), /no te toca/);
  const conRfc = await titular.guardar({
    frases: { hallazgo: 'Ventas a XAX010101000 sin factura' },
  });
  assert.match(String(conRfc.error), /datos de un cliente/);
});

test('lo que dos cambian a la vez de los porcentajes y de los pesos se junta', async () => {
  const [titular, socio] = [await de('.json'), await de('-socio.json')];
  const habia = { parametros: { global: { Ventas: [1, 2] as const }, umbral_baja: 10 } };
  // No `habia` goes with this save, so nothing is merged and the cloud takes both groups whole,
  // replacing the weights left by the previous test.
  assert.ok('ok' in (await titular.guardar({ ...habia, puntaje: { pesos: { a: 1, b: 2 } } })));
  const delSocio = { global: { Ventas: [1, 3] as const }, umbral_baja: 10 };
  assert.ok('ok' in (await socio.guardar({ parametros: delSocio, habia })));
  // Still starts from the old screen, where Ventas was [1, 2]. Being equal to `habia`, it gives
  // way to today's [1, 3]. `umbral_baja` was there before and is now absent, which counts as
  // removing it. In the weights, `b` goes from 2 to 5, and `a`, in neither `habia` nor the change,
  // stays at 1.
  const suyos = { global: { Ventas: [1, 2] as const, 'Gastos totales': [1, null] as const } };
  const quedo = await titular.guardar({
    parametros: suyos,
    puntaje: { pesos: { b: 5 } },
    habia: { ...habia, puntaje: { pesos: { b: 2 } } },
  });
  assert.deepEqual('ok' in quedo && [quedo.parametros, quedo.puntaje], [
    { global: { Ventas: [1, 3], 'Gastos totales': [1, null] } },
    { pesos: { a: 1, b: 5 } },
  ]);
});

test('de dos cambios seguidos queda el último, aunque el primero tarde más', async () => {
  const config = (await leerConfig(nube.config))!;
  const quedaron: unknown[] = [];
  let soltar = () => {};
  // The promise runs its function at once, so `soltar` already holds the real release when the
  // tests below use it.
  const tarda = new Promise<void>(listo => {
    soltar = listo;
  });
  let veces = 0;
  const { guardarReglas } = crearReglasDelDespacho({
    async configNube() {
      // The config is asked for inside each turn, so this counts the turns that have begun. Only
      // the first one is held back.
      veces += 1;
      if (veces === 1) await tarda;
      return config;
    },
    guardarReglas: async ({ fijar_version, filtros_polizas }) =>
      void quedaron.push([fijar_version, filtros_polizas !== false]),
    mandarEscrito: conJson,
    deVaremo: () => suyas,
    copiaApagada: () => false,
  });
  // Both saves start without waiting for each other, in this order.
  const cambios = [{ fijar_version: true }, { filtros_polizas: false }].map(async uno =>
    guardarReglas(uno),
  );
  // Lets the pending promise steps run. Without this pause not even the first turn would have
  // asked for its config, and the count would be 0 instead of 1.
  await new Promise(listo => setImmediate(listo));
  assert.equal(veces, 1);
  soltar();
  await Promise.all(cambios);
  // Each answer carries all the rules, so the second one also shows the version fixed by the
  // first.
  assert.deepEqual(quedaron, [
    [true, true],
    [true, false],
  ]);
});

test('de lo que se pide sólo pasa lo que se entiende', () => {
  // A wrong value for a switch is dropped, and if nothing else is left the whole change is null.
  // `pasa` differs: a version that does not match stays in the change as null, because the key was
  // there.
  const casos: [unknown, unknown][] = [
    [null, null],
    [{ fijar_version: 'sí', otra: true }, null],
    [{ pasa: '0.0.15' }, { pasa: '0.0.15' }],
    [{ pasa: 'v0.0.15' }, { pasa: null }],
    [{ puntaje: [] }, null],
    [{ filtros_polizas: false, otra: 1 }, { filtros_polizas: false }],
  ];
  for (const [dicho, cambio] of casos) assert.deepEqual(cambioDe(dicho), cambio);
});
