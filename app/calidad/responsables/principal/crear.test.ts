// Quién responde por la calidad, contra la nube suplente.
import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { crearGente } from '../../../../suplentes/nube/de-prueba.ts';
import { abrirNube } from '../../../../suplentes/nube/servidor.ts';
import { leerConfig } from '../../../cimientos/nube/principal/config.ts';
import { leer } from '../../../cimientos/nube/principal/cuenta.ts';
import { conJson } from '../../../cimientos/nube/principal/pedir.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { vistaResponsables } from '../comun/vista.ts';
import { crearResponsables } from './crear.ts';

const nube = await abrirNube(carpetaPasajera());
after(() => nube.cerrar());
const de = async (quien: string) => (await leerConfig(nube.config.replace('.json', quien)))!;
const [titular, socio] = [await de('.json'), await de('-socio.json')];
const vistaDe = async (config: typeof titular) => vistaResponsables((await leer(config)).datos!)!;

test('lo que el titular asigna cuenta desde que esa persona lo acepta, y nadie lo acepta por ella', async () => {
  const [suya, delSocio] = [titular, socio].map(config =>
    crearResponsables(async () => config),
  ) as [ReturnType<typeof crearResponsables>, ReturnType<typeof crearResponsables>];
  await suya.asignarResponsable({ papel: 'final', id: 'titular' });
  await suya.asignarResponsable({ papel: 'operativo', id: 'p1' });
  const antes = await vistaDe(socio);
  assert.deepEqual([antes.porAceptar, antes.faltan, antes.puede], [['operativo'], 3, false]);
  assert.match(antes.papeles[1]!.quien!.nombre, / \(tú\)$/);

  for (const otra of [
    suya.aceptarResponsable('operativo'),
    delSocio.asignarResponsable({ papel: 'seguimiento', id: 'p1' }),
  ])
    assert.ok('error' in (await otra));
  await delSocio.aceptarResponsable('operativo');
  await suya.asignarResponsable({ papel: 'operativo', id: 'p1' });
  const { faltan, papeles, registro } = await vistaDe(titular);
  assert.deepEqual(
    [faltan, papeles.map(uno => uno.porAceptar || !uno.quien)],
    [2, [false, false, true, true]],
  );
  assert.match(registro[0]!.texto, /aceptó ser responsable operativo\.$/);
  assert.equal(registro.length, 3);

  // Con otro nombre sigue siendo ella.
  await conJson(titular, '/v1/personas/nombre', { id: 'p1', nombre: 'Julia Ortega' });
  assert.equal((await vistaDe(titular)).papeles[1]!.quien!.nombre, 'Julia Ortega');

  // A quien se queda sin acceso ya no le toca nada: alguien más lo tiene que llevar.
  await conJson(titular, '/v1/personas/baja', { id: 'p1' });
  const despues = await vistaDe(titular);
  assert.deepEqual([despues.faltan, despues.papeles[1]!.quien], [3, null]);
  assert.match(despues.registro[0]!.texto, /^Rosa Peña le quitó a .* responsable operativo\.$/);

  const [quedo, ...demas] = despues.quedaron;
  assert.deepEqual(
    [demas, quedo!.titulo, quedo!.llevaba, quedo!.quito],
    [[], 'Responsable operativo', 'Julia Ortega', 'Rosa Peña'],
  );
  await suya.asignarResponsable({ papel: 'operativo', id: 'titular' });
  assert.deepEqual((await vistaDe(titular)).quedaron, []);

  const otro = 'el que sea' as 'final';
  assert.deepEqual(await suya.aceptarResponsable(otro), { error: 'No encontré ese papel.' });
});

test('si el titular ya no entra, los asigna quien administra la cuenta hasta que él vuelva, y él lo lee', async () => {
  const { compuDe, ids, nube: suya, pedir } = await crearGente();
  const asignar = async (papel: string, id = ids.socio) =>
    (await pedir('encargada', 'POST /v1/despacho/responsables', { papel, id })).codigo;
  const ve = async (quien: string) =>
    vistaResponsables((await pedir(quien, 'GET /v1/cuenta')).dicho)!;
  await pedir('titular', 'POST /v1/personas/rol', { id: ids.encargada, administra: true });
  assert.equal(await asignar('independencia'), 403);
  await pedir('encargada', 'POST /v1/compus/quitar', { compu: compuDe('titular') });
  const { puede, porElTitular } = await ve('encargada');
  assert.deepEqual([puede, porElTitular, (await ve('socio')).puede], [true, true, false]);
  assert.equal(await asignar('independencia'), 200);
  assert.equal((await ve('socio')).losDio, 'Ana Solís');
  // Nada más de lo suyo pasa a alguien.
  const otra = { id: ids.socio, administra: true };
  for (const [ruta, cuerpo] of [
    ['rol', otra],
    ['rol', { id: 'titular', rol: 'encargado' }],
    ['invitar', { id: 'titular' }],
  ] as const)
    assert.equal((await pedir('encargada', `POST /v1/personas/${ruta}`, cuerpo)).codigo, 403);

  const { accesos, compus } = suya.datos.despacho;
  delete compus[compuDe('titular')]!.quitada;
  for (const acceso of Object.values(accesos)) delete acceso.quitado;
  assert.equal(await asignar('final'), 403);
  const { sinTi } = await ve('titular');
  assert.match(sinTi[0]!.texto, /^Ana Solís le asignó a Julián Ortega el papel de responsable/);
  assert.deepEqual([sinTi.length, (await ve('socio')).sinTi], [1, []]);
});
