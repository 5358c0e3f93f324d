import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { EnEsta } from '../../../cimientos/panel/principal/en_esta.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { crearDelSocio } from './crear.ts';

test('al programa le llega lo que escribió la persona, entero y sin que sea una opción; lo que no existe, no', async () => {
  const corridos: string[][] = [];
  const enEsta: EnEsta = async (_, programa, args) => {
    corridos.push([programa, ...args]);
    return { dicho: { mensaje: 'Listo.', para_el_asistente: 'Agrégalo al memo.' } };
  };
  const { marchaSocio, auditableDecidir } = crearDelSocio({ enEsta });
  const en = { trabajo: '/a' as Trabajo, ejercicio: '2026', vio: '9f' };
  assert.deepEqual(await marchaSocio({ ...en, como: 'otra' as 'asi' }), {
    error: 'Di si concluyes como su papel o te apartas.',
  });
  assert.ok('error' in (await auditableDecidir({ ...en, salida: '--x' as 'salvedad' })));
  assert.equal(corridos.length, 0);
  await marchaSocio({ ...en, como: 'aparta', razon: `--vio=otra\n${'x'.repeat(2000)}` });
  const [programa, accion, como, razon, vio, ejercicio] = corridos[0]!;
  assert.deepEqual(
    [programa, accion, como, vio, ejercicio],
    ['marcha.py', 'socio', '--como=aparta', '--vio=9f', '--ejercicio=2026'],
  );
  assert.match(razon!, /^--razon=--vio=otra x+$/);
  assert.equal(razon!.length, '--razon='.length + 1500);
  assert.deepEqual(await auditableDecidir({ ...en, salida: 'no_aceptar' }), {
    ok: true,
    mensaje: 'Listo.',
    paraElAsistente: 'Agrégalo al memo.',
  });
});
