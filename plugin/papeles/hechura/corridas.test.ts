/*
 * Notes a finished run through Python, damages its state file and notes it again, to check that
 * the second answer still carries what the first one recorded.
 */
import assert from 'node:assert/strict';
import { mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { ultimoJson } from '../../../app/cimientos/programas/principal/respuesta.ts';
import { python } from '../../de-prueba.ts';

test('de una corrida que ya acabó se sabe qué entregó aunque su archivo se dañe', () => {
  const cwd = carpetaPasajera();
  mkdirSync(join(cwd, '_control'));
  const anotar = (campos: string) =>
    ultimoJson(
      python(
        [
          '-c',
          `import json; from papeles.hechura import corridas; print(json.dumps(corridas.anotar(".", "c1", ${campos})))`,
        ],
        { cwd },
      ).salida,
    );
  const acabo = anotar('estado="terminada", fin="2026-12-25", entrega=["entregas/Bancos.xlsx"]');
  // Cut in the middle of a key, so it no longer parses as JSON. The next note must still return
  // estado, fin and entrega along with the new field, and one entry must appear in the folder for
  // damaged files.
  writeFileSync(join(cwd, '_control/corridas/c1/estado.json'), '{"id":"c1","est');
  assert.deepEqual(anotar('calificacion_cortes=1'), {
    ...(acabo as object),
    calificacion_cortes: 1,
  });
  assert.equal(readdirSync(join(cwd, '_control/dañados')).length, 1);
});
