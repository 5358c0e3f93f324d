import assert from 'node:assert/strict';
import { join } from 'node:path';
import { test } from 'node:test';
import { crearGente } from '../../../../suplentes/nube/de-prueba.ts';
import { leerConfig } from '../../../cimientos/nube/principal/config.ts';
import { conJson } from '../../../cimientos/nube/principal/pedir.ts';
import type { GenteCapacitada } from '../comun/registros.ts';
import { vistaCapacitacion } from '../comun/vista.ts';
import { crearCapacitacion } from './crear.ts';

process.env.TZ = 'America/Mexico_City';

test('cada quien anota lo suyo; quien administra, lo de todos; y nadie se evalúa solo', async () => {
  const { nube, carpeta } = await crearGente();
  const como = (archivo: string) =>
    crearCapacitacion(() => leerConfig(join(carpeta, `${archivo}.json`)), conJson);
  const [titular, auxiliar] = [como('nube'), como('nube-auxiliar')];
  const ver = async (quien: typeof titular) => (await quien.capacitacion()) as GenteCapacitada;
  const [yo] = (await ver(auxiliar)).personas;
  const { id } = yo!;

  const curso = { fecha: '2026-09-01', horas: 8, tema: 'etica', curso: 'Independencia', de: '' };
  assert.deepEqual(await auxiliar.anotarCapacitacion(curso), { ok: true });
  assert.deepEqual(await titular.anotarCapacitacion({ ...curso, horas: 4, id }), { ok: true });
  const competencia = 'Lista para llevar una chica.';
  assert.ok('error' in (await auxiliar.anotarCapacitacion({ competencia, id })));
  assert.ok('error' in (await auxiliar.anotarCapacitacion({ ...curso, id: 'titular' })));
  assert.deepEqual(await titular.anotarCapacitacion({ competencia, id }), { ok: true });

  const suya = await ver(auxiliar);
  assert.deepEqual([suya.veTodos, suya.evalua, suya.anotaDeTodos], [false, false, false]);
  assert.deepEqual(
    suya.personas.map(una => [una.yo, una.cursos.map(uno => uno.horas), una.competencia?.texto]),
    // El último que se anotó va primero. La evaluación no la lee la persona de quien es.
    [[true, [4, 8], undefined]],
  );
  // Lo que otro socio escribió mientras tanto no se borra.
  const otra = { competencia: 'Le falta muestreo.', habia: '', id };
  assert.deepEqual(await titular.anotarCapacitacion(otra), { ok: true });
  const { personas } = await ver(titular);
  assert.equal(
    personas.find(una => una.id === id)!.competencia?.texto,
    `${competencia} ${otra.competencia}`,
  );
  assert.ok(personas.length > 2);
  // Con qué se quita manda sobre lo demás que venga.
  const quitar = { ...curso, quitar: suya.personas[0]!.cursos[0]!.id };
  assert.deepEqual(await auxiliar.anotarCapacitacion(quitar), { ok: true });
  assert.equal((await ver(auxiliar)).personas[0]!.cursos.length, 1);

  // Si sólo se perdió la respuesta, volver a intentarlo no lo anota dos veces.
  const otro = { ...curso, curso: 'Muestreo', de: 'El colegio' };
  nube.falla = 'cortada';
  assert.ok('error' in (await auxiliar.anotarCapacitacion(otro)));
  assert.ok('error' in (await auxiliar.anotarCapacitacion(otro)));
  nube.falla = 'bien';
  assert.deepEqual(await auxiliar.anotarCapacitacion(otro), { ok: true });
  assert.equal((await ver(auxiliar)).personas[0]!.cursos.length, 2);

  nube.falla = 'sin-nube';
  for (const falla of [
    await auxiliar.anotarCapacitacion(curso),
    await titular.anotarCapacitacion(otra),
  ])
    assert.match(JSON.stringify(falla), /No se pudo anotar: no hay conexión con la nube/);
  assert.match(JSON.stringify(await auxiliar.capacitacion()), /No se pudo leer la capacitación: /);
});

test('las horas son las del año; un tema que no se conoce es otro', () => {
  const cursos = [{ id: 'c', fecha: '2026-09-01', horas: 8, tema: 'nuevo', curso: 'Uno' }];
  const competencia = { texto: 'Bien.', quien: 'A', fecha: '2026-10-02T01:30:00Z' };
  const persona = { id: 'p', horas: { 2026: 8 }, cursos, competencia };
  const datos = { personas: [persona], ve_todos: true, temas: ['x'] };
  const en = (ano: string) => vistaCapacitacion({ datos }, ano) as GenteCapacitada;
  assert.deepEqual([en('2026').personas[0]!.horasAno, en('2027').personas[0]!.horasAno], [8, 0]);
  const { personas, temas } = en('2026');
  const [uno] = personas[0]!.cursos;
  assert.deepEqual([uno!.fecha, uno!.tema, uno!.de], ['septiembre de 2026', 'Otro', '']);
  // El día es el de aquí, no el de la nube.
  assert.equal(personas[0]!.competencia?.fecha, '1 de octubre de 2026');
  assert.deepEqual(temas, [{ valor: 'x', texto: 'x' }]);
  for (const [r, queda] of [
    [null, 'sinNube'],
    [{ sinServicio: true }, 'nota'],
    [{ error: 'No.' }, 'error'],
  ] as const)
    assert.ok(queda in vistaCapacitacion(r));
});
