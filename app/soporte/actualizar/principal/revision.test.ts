/*
 * Checks, against a local test server and a temporary folder, when an open visit holds back a
 * published version. The single test is one sequence: visit open, closed, open again, then a
 * minimum version published. Each step relies on the state the revision kept from the step before.
 */
import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { abrirNube } from '../../../../suplentes/nube/servidor.ts';
import { crearActualizacion } from '../../../cimientos/nube/principal/actualizacion.ts';
import { leerConfig } from '../../../cimientos/nube/principal/config.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import type { VisitaEnCurso } from '../comun/fijada.ts';
import { crearRevision } from './revision.ts';

test('una visita detiene la versión nueva en cuanto empieza, y la suelta en cuanto termina', async t => {
  const datos = carpetaPasajera();
  const nube = await abrirNube(join(datos, 'nube'));
  t.after(nube.cerrar);
  mkdirSync(nube.publicadas, { recursive: true });
  writeFileSync(join(nube.publicadas, 'latest.yml'), 'version: 9.0.0\n');
  const actualizacion = crearActualizacion(datos);
  actualizacion.guardar({ reglas: { fijar_version: true } });

  const enVisita: VisitaEnCurso[] = [
    { auditoria: 'Añil', ejercicio: '2026', visita: 'final', cierra: 'al fecharse el informe' },
  ];
  // Reassigning this starts or ends the visit, because the visitas callback reads it on every
  // call.
  let visitas = enVisita;
  const bajadas: unknown[] = [];
  let noSeInstalan: unknown;
  const { revisarVersion, revisarVisitas, versionFijada } = crearRevision({
    actual: '0.1.0',
    foto: false,
    sistema: { instalada: true, entorno: {} },
    nube: { configNube: () => leerConfig(nube.config), urlNube: () => nube.direccion },
    actualizacion,
    actualizador: {
      // push returns the new length, so the version is recorded and the answer is true.
      buscar: version => bajadas.push(version) > 0,
      fijar() {},
      version: '8.0.0',
      revisarRetiradas(lista) {
        noSeInstalan = lista;
      },
    },
    visitas: async () => visitas,
    alRevisar() {},
    ahora: () => new Date(),
  });
  await revisarVersion();
  await revisarVisitas();
  assert.deepEqual([versionFijada()?.version, bajadas], ['9.0.0', []]);
  visitas = [];
  await revisarVisitas();
  // The pin went from 9.0.0 to null, so revisarVisitas decided again and asked for 9.0.0 once.
  assert.deepEqual([versionFijada(), bajadas], [null, ['9.0.0']]);
  visitas = enVisita;
  await revisarVisitas();
  assert.equal(versionFijada()?.version, '9.0.0');
  assert.deepEqual(noSeInstalan, []);

  // Una obligatoria no espera, y la que ya se había bajado no la suple.
  writeFileSync(join(nube.publicadas, 'versiones.json'), '{ "minima": "9.0.0" }');
  await revisarVersion();
  // The downloaded 8.0.0 is below the minimum 9.0.0, so it joins the list, and the pin drops with
  // the visit still open.
  assert.deepEqual([versionFijada(), noSeInstalan], [null, ['8.0.0']]);
});
