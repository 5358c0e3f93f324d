import assert from 'node:assert/strict';
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { iso } from '../../app/cimientos/texto/comun/fecha.ts';
import { abrirNube, type NubeAbierta } from '../../suplentes/nube/servidor.ts';
import { programaAparte } from '../de-prueba.ts';

const casa = carpetaPasajera();
const enLaNube = join(casa, 'nube');
let nube: NubeAbierta;
before(async () => {
  nube = await abrirNube(enLaNube);
});
after(() => nube.cerrar());

test('la revisión del día la hace una sola compu, y si se apaga le toca a otra', async () => {
  const trabajo = join(casa, 'Añil');
  mkdirSync(join(trabajo, '_control'), { recursive: true });
  const alta = { empresa: 'Añil', ejercicios: { 2026: {} } };
  writeFileSync(join(trabajo, '_control', 'alta.json'), JSON.stringify(alta));
  const compu =
    (config: string) =>
    async (...args: string[]) => {
      const entorno = { VAREMO_NUBE: join(enLaNube, config) };
      const como = { cwd: trabajo, entorno };
      const { dicho, falla } = await programaAparte('equipo.py', [...args, '--json'], como);
      assert.equal(falla, null);
      return dicho;
    };
  const [ana, rosa, sola] = ['nube-encargada.json', 'nube.json', 'no está'].map(compu);
  const anunciar = (config: string, ...llevan: string[]) => {
    const entorno = { VAREMO_NUBE: join(enLaNube, config) };
    const args = llevan.flatMap(una => ['--trabajo', una]);
    return programaAparte('auditorias.py', ['anunciar', '--json', ...args], { entorno });
  };
  for (const una of ['nube-encargada.json', 'nube.json']) await anunciar(una, trabajo);
  const DIA = ['rutina', '--fecha', iso(new Date())];
  const apartar = [...DIA, '--programada', '2026-10-05T14:00:00.000Z'];

  assert.deepEqual(await sola!(...apartar), { ok: true });
  assert.deepEqual(await ana!(...apartar), { ok: true });
  assert.deepEqual(await ana!(...apartar), { ok: true }, 'la renueva mientras no la hace');
  const espera = await rosa!(...apartar);
  assert.deepEqual([espera.ok, espera.espera], [false, true]);
  assert.match(espera.mensaje, /^La revisión de hoy la hace Ana Solís, en su compu\./);
  assert.ok(Date.parse(espera.desde) > Date.now());
  await ana!(...DIA, '--terminar');
  assert.deepEqual(await ana!(...apartar), { ok: true }, 'la pidió otra vez, más tarde');
  assert.deepEqual(await rosa!(...apartar), {
    ok: false,
    mensaje: 'La revisión de hoy ya la hizo Ana Solís, en su compu.',
  });
  const deOtroDia = ['rutina', '--fecha', '2020-10-05'];
  await ana!(...deOtroDia, '--terminar');
  assert.match((await rosa!(...deOtroDia)).mensaje, /^La revisión del 5 de octubre de 2020 ya/);
  // Lo que se contestó o se pidió en su compu no lo ve el asistente de Ana.
  const suyo = { id: 'P1', ejercicio: '2026', fecha: '2026-10-04T18:00:00.000Z', texto: 'Así' };
  writeFileSync(
    join(trabajo, '_control', 'pendientes.json'),
    JSON.stringify({
      version: 1,
      materialidades: {},
      pendientes: [{ ...suyo, estado: 'abierta' }],
    }),
  );
  assert.equal((await rosa!(...apartar)).ok, false, 'sin contestar no hay qué aplicar');
  // La de un año que ya cerró es para el papel de éste.
  const papel = { ejercicio: '2025', rubro: '500', papel: 'Bancos', texto: 'Falta el corte.' };
  for (const [archivo, renglon] of Object.entries({
    'respuestas_pendientes.jsonl': suyo,
    'mejoras.jsonl': { ...papel, tipo: 'comentario', id: 'M1', quien: 'Rosa' },
  })) {
    writeFileSync(join(trabajo, '_control', archivo), `${JSON.stringify(renglon)}\n`);
    assert.deepEqual(await rosa!(...apartar), { ok: true }, archivo);
    rmSync(join(trabajo, '_control', archivo));
  }
  // Su papel de la preliminar sigue por completar aunque ya lo haya corregido en la final.
  const corrida = '20261002-090000';
  const visitas = {
    decidida: { preliminar: {}, final: {} },
    abierta: 'final',
    abierta_desde: '2026-10-01T18:00:00.000Z',
  };
  const rubros = [{ clave: '500', cuentas: [{ cuenta: '1102', saldo: 100 }] }];
  const papeles = [{ rubro: '500', nombre: 'Bancos', estado: 'revisado', corrida }];
  mkdirSync(join(trabajo, '_control/corridas', corrida), { recursive: true });
  for (const [archivo, dato] of Object.entries({
    [`corridas/${corrida}/estado.json`]: { corrige: { de: '20260901-090000' } },
    'avance.json': { version: 1, ejercicios: { 2026: { visitas, rubros, papeles } } },
  }))
    writeFileSync(join(trabajo, '_control', archivo), JSON.stringify(dato));
  assert.deepEqual(await rosa!(...apartar), { ok: true });
  rmSync(join(trabajo, '_control/avance.json'));
  assert.deepEqual(await rosa!('rutina', '--fecha', '2026-10-06'), { ok: true }, 'otro día');
  assert.doesNotMatch(readFileSync(join(enLaNube, 'despacho.json'), 'utf8'), /Añil|A\\u00f1il/);

  await anunciar('nube-encargada.json');
  assert.deepEqual(await rosa!('estado'), { activo: false });
  await anunciar('nube-encargada.json', trabajo);
  assert.deepEqual(await rosa!('estado'), { activo: true });

  // El nombre del titular lo dice su compu; el de quien invitaron, quien lo invitó.
  const personas = () => nube.datos.despacho.personas.map(({ nombre }) => nombre);
  const antes = personas();
  for (const archivo of ['nube.json', 'nube-encargada.json']) {
    const suya = join(enLaNube, archivo);
    const config = JSON.parse(readFileSync(suya, 'utf8'));
    writeFileSync(suya, JSON.stringify({ ...config, persona: 'Otro Nombre' }));
  }
  await ana!('informar');
  assert.deepEqual(personas(), antes);
  await rosa!('informar');
  assert.deepEqual(personas(), ['Otro Nombre', ...antes.slice(1)]);
});
