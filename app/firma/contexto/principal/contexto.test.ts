import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { AuditListEntry } from '../../../cimientos/nucleo/comun/registros.ts';
import { anoPedido } from '../../../cimientos/nucleo/principal/ano.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import { crearContexto } from './crear.ts';

const suya = carpetaPasajera();
const una = (trabajo: string, mas: Partial<AuditListEntry> = {}) =>
  ({ trabajo: comoTrabajo(trabajo), existe: true, ...mas }) as AuditListEntry;

test('de las demás se aprende cada 6 horas, sin las de prueba ni la de ejemplo', async t => {
  t.mock.timers.enable({ apis: ['Date'], now: Date.parse('2026-10-09T18:00:00Z') });
  const corridos: (readonly string[])[] = [];
  const { aprender, respuestas } = crearContexto({
    abierta: () => comoTrabajo(suya),
    anotar: () => {},
    registro: { leerAlta: async () => ({ ejercicios: { 2026: {}, 2027: {} } }) },
    async programa(_, args) {
      corridos.push([...args, String(anoPedido(suya))]);
      return { codigo: 0, salida: '{}' };
    },
    async enEsta(_, __, args) {
      corridos.push(args);
      return { dicho: {} };
    },
    auditorias: async () => [
      una(suya),
      una('/b'),
      una('/c', { prueba: true }),
      una('/d', { ejemplo: true }),
      una('/e', { existe: false }),
      una('/f', { falla: 'callada' }),
    ],
  });
  await aprender();
  await aprender();
  const lasDemas = ['--trabajo', '/b', '--ausente=/e', '--ausente=/f'];
  assert.deepEqual(corridos.splice(0), [
    ['aprendido', '--guardar', '--json', ...lasDemas, '2027'],
    ['de_otras', '--json', ...lasDemas, '2027'],
    // Cuántos trabajan en ella es de cada año.
    ['tamano', '--json', '2026'],
    ['tamano', '--json', '2027'],
  ]);
  t.mock.timers.tick(6 * 3_600_000);
  await aprender();
  assert.equal(corridos.splice(0).length, 4);

  const en = { trabajo: comoTrabajo(suya), ejercicio: '2026', quien: '  ' };
  for (const estrato of ['123', 'a', ''])
    assert.deepEqual(await respuestas.ponerTamano({ ...en, estrato }), {
      error: 'Elige uno de los tamaños.',
    });
  assert.deepEqual(await respuestas.ponerTamano({ ...en, estrato: '2' }), { ok: true });
  assert.deepEqual(corridos, [['tamano', '--estrato', '2', '--ejercicio', '2026']]);
});
