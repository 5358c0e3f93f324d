import assert from 'node:assert/strict';
import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../nucleo/principal/archivos.ts';
import { crear, enPalabras, sinEscribir } from './porcrear.ts';

test('se crea lo que es de Varemo; lo demás ni se toca, y lo que falló se dice sin su ruta', async () => {
  const equipo = join(carpetaPasajera(), 'Equipo');
  const suya = join(equipo, 'Varemo (para el equipo)');
  // Donde va la carpeta hay un archivo: no se puede crear.
  mkdirSync(equipo);
  writeFileSync(join(equipo, 'Legajo ACME (Varemo)'), '');
  const falla = join(equipo, 'Legajo ACME (Varemo)', '2026');
  const ajenas = [join(equipo, 'Otra'), `${suya}/../../fuera`];
  const hecho = await crear([join(suya, 'ab12'), ...ajenas, falla], [equipo]);
  assert.deepEqual(
    [hecho.creadas, hecho.rechazadas, hecho.fallas.map(({ carpeta }) => carpeta)],
    [[join(suya, 'ab12')], ajenas, [falla]],
  );
  assert.deepEqual(
    [...hecho.creadas, ...ajenas].map(ruta => existsSync(ruta)),
    [true, false, false],
  );
  const dicho = enPalabras(hecho);
  assert.equal(dicho.length, 3);
  assert.equal(dicho.join().includes(equipo), false, 'la bitácora no lleva rutas');
});

test('no poder escribir se anota sin rutas ni símbolos', () => {
  const frase = (detalle?: string) => sinEscribir({ ok: false, razon: 'sin_escribir', detalle });
  assert.match(frase()!, /\(sin su código\)$/);
  assert.match(frase(`EACCES: /casa/${'x'.repeat(60)}`)!, /\(EACCES casax{29}\)$/);
  for (const parte of [null, { ok: true, razon: 'sin_escribir' }, { ok: false, razon: 'ocupada' }])
    assert.equal(sinEscribir(parte), null);
});
