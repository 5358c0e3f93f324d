import assert from 'node:assert/strict';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { RAIZ } from '../../../cimientos/nucleo/principal/lugares.ts';
import { ejemplo as deLaCalidad } from '../../calidad/principal/ejemplo.ts';
import { ejemplo as delSocio } from './ejemplo.ts';

test('lo que se contesta en las fotos al decidir algo lo dice algún programa, con esas palabras', () => {
  const programas = join(RAIZ, 'plugin', 'programas');
  const dicen = readdirSync(programas)
    .filter(uno => uno.endsWith('.py'))
    .map(uno => readFileSync(join(programas, uno), 'utf8'))
    .join('\n');
  const { calidadSocios: _, ...decide } = deLaCalidad;
  const contestan = Object.values({ ...decide, ...delSocio }) as ((d: object) => object)[];
  const dichos = [{ como: 'asi' }, { como: 'aparte' }].flatMap(como =>
    contestan.map(una => (una(como) as { mensaje: string }).mensaje),
  );
  assert.ok(dichos.length > 15);
  assert.deepEqual(
    dichos.filter(uno => !dicen.includes(`"${uno}"`)),
    [],
  );
});
