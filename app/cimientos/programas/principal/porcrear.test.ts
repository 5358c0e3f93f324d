import assert from 'node:assert/strict';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { crearPorCrear } from '../../../auditorias/lista/principal/notas_por_crear.ts';
import { carpetaPasajera } from '../../nucleo/principal/archivos.ts';
import { enPalabras, sinEscribir } from './porcrear.ts';

test('las carpetas anotadas se crean; lo que no es de Varemo ni se toca, y lo que falló se queda', async () => {
  const casa = carpetaPasajera();
  const [trabajo, equipo] = [join(casa, 'ACME'), join(casa, 'Equipo')];
  const nota = join(trabajo, '_control/por_crear.json');
  mkdirSync(join(trabajo, '_control'), { recursive: true });
  mkdirSync(equipo);
  const suya = join(equipo, 'Varemo (para el equipo)');
  // Donde va la carpeta hay un archivo: no se puede crear.
  writeFileSync(join(equipo, 'Legajo ACME (Varemo)'), '');
  const falla = { carpeta: join(equipo, 'Legajo ACME (Varemo)', '2026'), de: 'legajo.py' };
  const anotar = (...carpetas: unknown[]) => writeFileSync(nota, JSON.stringify({ carpetas }));
  anotar(
    { carpeta: join(suya, 'ab12') },
    { carpeta: join(equipo, 'Otra') },
    { carpeta: `${suya}/../../fuera` },
    falla,
    { carpeta: 7 },
    null,
  );

  // La nota de otra auditoría no se deja leer.
  const sinLeer = join(casa, 'Otra');
  mkdirSync(join(sinLeer, '_control/por_crear.json'), { recursive: true });

  const dicho: string[] = [];
  const atender = crearPorCrear({
    registro: {
      leerRegistro: () => ({ actual: null, recientes: [join(casa, 'no está'), sinLeer, trabajo] }),
      carpetasDelEquipo: async () => [equipo],
    },
    linux: { activo: () => false, listo: () => false, deLinux: valor => valor },
    anotarCarpetas: hecho => void dicho.push(...enPalabras(hecho)),
  });
  assert.equal(await atender(), 1);
  assert.deepEqual(
    [join(suya, 'ab12'), join(equipo, 'Otra'), join(casa, 'fuera')].map(existsSync),
    [true, false, false],
  );
  assert.deepEqual(JSON.parse(readFileSync(nota, 'utf8')), { version: 1, carpetas: [falla] });
  assert.equal(dicho.length, 3);
  assert.equal(dicho.join().includes(casa), false, 'la bitácora no lleva rutas');

  anotar({ carpeta: suya });
  assert.equal(await atender(), 1);
  assert.equal(existsSync(nota), false);
  assert.equal(await atender(), 0);
});

test('no poder escribir se anota sin rutas ni símbolos', () => {
  const frase = (detalle?: string) => sinEscribir({ ok: false, razon: 'sin_escribir', detalle });
  assert.match(frase()!, /\(sin su código\)$/);
  assert.match(frase(`EACCES: /casa/${'x'.repeat(60)}`)!, /\(EACCES casax{29}\)$/);
  for (const parte of [null, { ok: true, razon: 'sin_escribir' }, { ok: false, razon: 'ocupada' }])
    assert.equal(sinEscribir(parte), null);
});
