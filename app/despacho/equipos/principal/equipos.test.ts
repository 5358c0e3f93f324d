// Los equipos, contra la nube suplente: quién está en uno ve sus auditorías, y su nombre nadie lo lee en la nube.
import assert from 'node:assert/strict';
import { join } from 'node:path';
import { test } from 'node:test';
import { crearGente } from '../../../../suplentes/nube/de-prueba.ts';
import { leerConfig } from '../../../cimientos/nube/principal/config.ts';
import { type VistaDeEquipos, vistaEquipos } from '../comun/vista.ts';
import { crearEquipos } from './crear.ts';

const { nube, pedir, carpeta, empresa, cifrado, ids } = await crearGente();
const [norte, sinNombre] = ['norte', 'sin nombre'].map(empresa) as [string, string];
const compuDe = (archivo: string) =>
  crearEquipos({
    configNube: () => leerConfig(join(carpeta, archivo)),
    auditoriasParaEquipos: async () => [{ huella: norte, nombre: 'Norte' }],
    seConocenTodas: () => true,
  });
const titular = compuDe('nube.json');
const leer = async () => (await titular.equipos()) as VistaDeEquipos;

test('se arma, se cambia y se quita; quien está en él ve sus auditorías', async () => {
  const auditoria = { huella: norte, ejercicio: '2026', nombre: cifrado('N') };
  await pedir('auxiliar', 'POST /v1/auditorias/anunciar', {
    auditorias: [{ ...auditoria, identidad: cifrado('N'), carpetas: cifrado('[]') }],
  });
  const ana = ids.encargada!;
  const veAna = async () => {
    const { codigo } = await pedir('encargada', `GET /v1/accesos?empresa=${norte}&dias=30`);
    return codigo === 200;
  };
  assert.equal(await veAna(), false);
  const nuevo = { nombre: '  Equipo   Norte ', personas: [ana], empresas: [norte, sinNombre] };
  const hecho = await titular.guardarEquipo(nuevo);
  assert.ok('ok' in hecho);
  assert.equal(await veAna(), true);
  assert.ok(!JSON.stringify(nube.datos.despacho.equipos).includes('Norte'));

  const { equipos, opciones } = await leer();
  assert.deepEqual(equipos, [
    {
      id: hecho.id,
      nombre: 'Equipo Norte',
      ids: [ana],
      empresas: [norte, sinNombre],
      personas: ['Ana Solís'],
      auditorias: ['Norte', 'Una auditoría que ya no lleva ninguna compu'],
      resumen: ['1 persona', '2 auditorías'],
    },
  ]);
  assert.deepEqual(
    opciones.personas.map(una => una.papel),
    ['Socio', 'Encargado'],
  );
  await pedir('titular', 'POST /v1/personas/rol', { id: ana, rol: null });
  assert.equal(await veAna(), false);
  assert.match((await leer()).equipos[0]!.personas[0]!, /^Ana Solís, que ya es auxiliar y no las/);
  // Si administra la cuenta las ve otra vez, y guardar el equipo no la saca de él.
  await pedir('titular', 'POST /v1/personas/rol', { id: ana, administra: true });
  assert.ok((await leer()).opciones.personas.some(una => una.id === ana));
  const igual = { id: hecho.id, nombre: 'Equipo Norte', personas: [ana], empresas: [norte] };
  assert.deepEqual(await titular.guardarEquipo(igual), { ok: true, id: hecho.id });
  await pedir('titular', 'POST /v1/personas/baja', { id: ana });
  assert.deepEqual((await leer()).equipos[0]!.personas, ['Alguien que ya no está en el despacho']);
  assert.ok('ok' in (await titular.guardarEquipo({ id: hecho.id, quitar: true })));
  assert.deepEqual((await leer()).equipos, []);
});

test('lo que alguien más le cambió mientras tanto se queda, también su nombre', async () => {
  const como = { nombre: 'Norte', personas: [ids.socio!], empresas: [norte] };
  const hecho = await titular.guardarEquipo(como);
  assert.ok('ok' in hecho);
  const { id } = hecho;
  await titular.guardarEquipo({ ...como, id, habia: como, nombre: 'Norte y centro' });
  await titular.guardarEquipo({ ...como, id, habia: como, empresas: [norte, sinNombre] });
  const [equipo] = (await leer()).equipos;
  assert.deepEqual([equipo!.nombre, equipo!.empresas], ['Norte y centro', [norte, sinNombre]]);
  await titular.guardarEquipo({ id, quitar: true });
});

test('sólo quien administra los ve; lo que falta se dice antes de mandarlo', async () => {
  assert.equal(await compuDe('nube-socio.json').equipos(), null);
  assert.equal(await compuDe('no-hay.json').equipos(), null);
  const uno = { nombre: 'Uno', personas: ['p1'], empresas: [norte] };
  const casos: [object, RegExp][] = [
    [{ nombre: ' U ' }, /^Escribe el nombre/],
    [{ personas: [] }, /^Elige a su gente/],
    [{ empresas: [] }, /^Elige sus auditorías/],
    [{ id: 'ya no está' }, /ya no está/],
  ];
  const alGuardar = async (equipo: Parameters<typeof titular.guardarEquipo>[0], dice: RegExp) => {
    const r = await titular.guardarEquipo(equipo);
    assert.match('error' in r ? r.error : '', dice);
  };
  for (const [cambio, dice] of casos) await alGuardar({ ...uno, ...cambio }, dice);
  nube.falla = 'sin-nube';
  await alGuardar({ ...uno, id: 'e1', habia: uno }, /^No se pudo guardar el equipo: no hay/);
  await alGuardar({ id: 'e1', quitar: true }, /^No se pudo quitar el equipo: no hay/);
  nube.falla = 'bien';
});

test('sin poder leer a la gente, o las auditorías, no se dice que ya no están', () => {
  const datos = { equipos: [{ id: 'e1', nombre: null, personas: ['p1'], empresas: [norte] }] };
  const ver = (gente: object) => vistaEquipos({ datos }, [], gente, () => null);
  assert.deepEqual(ver({ error: 'No se pudo leer a tu gente.' }), {
    error: 'No se pudo leer a tu gente.',
  });
  const sola = ver({ datos: { personas: [] } });
  assert.ok(sola && 'equipos' in sola);
  assert.equal(sola.equipos[0]!.nombre, 'Un equipo');
  assert.match(sola.nota!, /primero dale a alguien el papel/);
  const conAna = { datos: { personas: [{ id: 'p1', nombre: 'Ana', rol: 'socio' }] } };
  const sinLista = vistaEquipos({ datos }, [], conAna, () => null, false) as VistaDeEquipos;
  assert.match(sinLista.equipos[0]!.auditorias.join(), /ahora no se pudo leer/);
  assert.match(sinLista.nota!, /No se pudieron leer las auditorías/);
});
