import assert from 'node:assert/strict';
import { join } from 'node:path';
import { test } from 'node:test';
import { crearGente } from '../../../../suplentes/nube/de-prueba.ts';
import { leerConfig } from '../../../cimientos/nube/principal/config.ts';
import { conJson } from '../../../cimientos/nube/principal/pedir.ts';
import type { AuditListEntry } from '../../../cimientos/nucleo/comun/registros.ts';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import { crearHonorarios, crearLoQueSeCobra } from './crear.ts';

/**
 * The identity differs from the name on purpose: the fingerprints below are asked for with “de
 * siempre”, so using the name instead would find nothing.
 */
const una = (empresa: string, mas: Partial<AuditListEntry> = {}) =>
  ({
    trabajo: comoTrabajo(`/${empresa}`),
    empresa,
    identidad: `${empresa} de siempre`,
    existe: true,
    ejercicio: '2026',
    ejercicios: ['2025', '2026'],
    cerrados: { 2025: '2026-04-30' },
    ...mas,
  }) as AuditListEntry;
/**
 * Only Norte survives the filter: the others are an example, a test and one that no longer exists.
 */
const deLaCompu = [
  una('Norte'),
  una('Ejemplo', { ejemplo: true }),
  una('Prueba', { prueba: true }),
  una('Perdida', { existe: false }),
];

test('se anota en el año del renglón, con la nube y sin nombres; a quien no le toca no le llega nada', async () => {
  const { nube, carpeta, pedir, ...de } = await crearGente();
  const como = (archivo: string) =>
    crearHonorarios({
      configNube: () => leerConfig(join(carpeta, archivo)),
      mandarEscrito: conJson,
      auditorias: async () => ({ auditorias: deLaCompu }),
      // The firm's list has a newer name than the encrypted “Sur” noted further down, to see which
      // of the two is shown.
      delDespacho: async () => [{ huella: de.empresa('sur'), nombre: 'Sur y Compañía' }],
    });
  const socio = como('nube-socio.json');
  const trabajo = comoTrabajo('/Norte');
  // Written in lower case while the identity says “Norte”: both must give the same fingerprint
  // once the name is made plain.
  const empresa = de.empresa('norte de siempre');
  // Takes the title and at most the second line of each row; a row with fewer lines leaves the
  // title alone, as happens with Norte, 2026.
  const ver = async () =>
    (await socio.honorarios()).filas.map(fila => [fila.titulo, ...fila.renglones.slice(1, 2)]);

  // Values as a form hands them over: the amount is text, and '' and null stand for fields nobody
  // filled in, which must not be noted.
  const cobrado = { monto: '185000.5', fuente: 'La carta', presupuesto: '', otrasHoras: null };
  const deAntes = { empresa, ejercicio: '2025', ...cobrado, cobro: 'pendiente' } as const;
  assert.deepEqual(await socio.anotarHonorarios(deAntes), { ok: true });
  assert.deepEqual(await socio.anotarHonorarios({ empresa, ejercicio: '2026', tamano: 2 }), {
    ok: true,
  });
  // Relies on the notes being kept in the order they were sent, 2025 first.
  const [antes, ahora] = Object.values(nube.datos.despacho.cobrado);
  assert.deepEqual(antes!.honorarios, { valor: 185_000.5, fuente: 'La carta' });
  assert.deepEqual([antes!.ejercicio, antes!.otras_horas], ['2025', undefined]);
  assert.deepEqual([ahora!.ejercicio, ahora!.tamano, ahora!.honorarios], ['2026', 2, undefined]);
  // What the cloud keeps is searched whole and without regard to case: the company's name must not
  // be readable anywhere in it.
  assert.doesNotMatch(JSON.stringify(nube.datos.despacho), /norte/i);
  // The same name does appear here, because this computer knows it. The amount is rounded for
  // display, from 185,000.5 to $185,001, while the stored one keeps its cents.
  assert.deepEqual(await ver(), [
    ['Norte, 2025', 'Se cobraron $185,001 sin IVA (La carta).'],
    ['Norte, 2026'],
  ]);

  // La carta de encargo lleva lo que se cobra, si quien la arma lo puede ver.
  const cobra = (archivo: string, ejercicio: string) =>
    crearLoQueSeCobra({
      configNube: () => leerConfig(join(carpeta, archivo)),
      auditorias: async () => ({ auditorias: deLaCompu }),
    })(trabajo, ejercicio);
  assert.deepEqual(await cobra('nube-socio.json', '2025'), { monto: 185_000.5, de: 'cobrado' });
  // Three ways to end in null: a year with nothing noted, a person who may not see the fees, and a
  // configuration that doesn't exist.
  assert.equal(await cobra('nube-socio.json', '2024'), null);
  assert.equal(await cobra('nube-auxiliar.json', '2025'), null);
  assert.equal(await cobra('no-esta.json', '2025'), null);

  // Norte fails because 2024 is not among its years; the other two, because they are not work of
  // the firm and the cloud has no name for them either.
  for (const [nombre, ejercicio] of [
    ['norte', '2024'],
    ['ejemplo', '2026'],
    ['prueba', '2026'],
  ] as const) {
    const una = { empresa: de.empresa(`${nombre} de siempre`), ejercicio, monto: '1' };
    assert.match(JSON.stringify(await socio.anotarHonorarios(una)), /ya no está en la lista/);
  }
  // La que lleva un auxiliar la anota quien ve los honorarios: él no los ve.
  const suya = { empresa: de.empresa('sur'), ejercicio: '2026', nombre: de.cifrado('Sur') };
  const medido = { papeles: 1, revisados: 1, medidos: 1, segundos_revision: 1, segundos_agente: 1 };
  // Sur is not on this computer, so its name can only come from the cloud. It has to be recorded
  // there before the partner notes its fee.
  de.llevo('auxiliar', suya);
  await pedir('auxiliar', 'POST /v1/tiempo', { ...suya, ...medido });
  assert.ok('ok' in (await socio.anotarHonorarios({ ...suya, monto: '90000' })));
  const anotada = Object.values(nube.datos.despacho.cobrado).at(-1)!;
  // The encrypted text must be identical to the one first sent, which shows it was passed on and
  // not encrypted again.
  assert.deepEqual([anotada.nombre, anotada.honorarios?.valor], [suya.nombre, 90_000]);
  // Desde entonces le corrigieron el nombre.
  assert.ok((await ver()).flat().includes('Sur y Compañía, 2026'));
  // Lo que no es una cifra no se da por anotado.
  assert.ok('error' in (await socio.anotarCostoDespacho({ costoHora: 'mucho' })));
  // The currency sign and the thousands comma are accepted: '$1,450.25' is stored as 1450.25.
  assert.deepEqual(await socio.anotarCostoDespacho({ costoHora: '$1,450.25' }), { ok: true });
  assert.equal(nube.datos.despacho.costo.costo_hora?.valor, 1450.25);

  // Seeing and noting are checked separately: these roles get an empty list, and a note sent
  // anyway also comes back as an error.
  for (const archivo of ['nube-encargada.json', 'nube-auxiliar.json']) {
    const otro = como(archivo);
    const { puede, filas } = await otro.honorarios();
    assert.deepEqual([puede, filas], [false, []]);
    assert.ok('error' in (await otro.anotarHonorarios(deAntes)));
  }
  // From here on the cloud doesn't answer, so this has to follow the steps that need it.
  nube.falla = 'sin-nube';
  assert.match(
    JSON.stringify(await socio.anotarHonorarios({ ...suya, monto: '1' })),
    /No se pudo anotar: no hay conexi/,
  );
  // An outage is not a lack of permission: `puede` stays true and the note explains the reason.
  // Only this computer's audit remains, without lines, and Sur disappears because it was known
  // through the cloud.
  const { puede, nota, filas } = await socio.honorarios();
  assert.ok(puede && /^No se pudo leer lo que llevó cada auditoría: no hay/.test(nota));
  assert.deepEqual(
    filas.map(fila => [fila.titulo, fila.renglones]),
    [['Norte, 2026', []]],
  );
});
