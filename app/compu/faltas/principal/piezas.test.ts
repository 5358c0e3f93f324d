import assert from 'node:assert/strict';
import { existsSync, mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { test } from 'node:test';
import { compuDePrueba } from './de-prueba.ts';
import { prepararLibreOfficeMac } from './libreoffice.ts';
import { crearMover } from './mover.ts';
import { todoLoQueDice, versionDePrograma, versionLibreOffice } from './versiones.ts';

test('la versión se le pregunta al programa, y la de LibreOffice en la Mac se lee sin abrirlo', async () => {
  const { sistema, correr, programa, raiz } = compuDePrueba('darwin');
  programa('pdftotext', 'echo "pdftotext version 26.04.0" >&2; exit 99');
  programa('plutil', 'for ficha; do :; done; cat "$ficha"');
  assert.equal(await versionDePrograma(sistema, 'pdftotext', '-v'), '26.04.0');
  assert.equal(await versionDePrograma(sistema, 'tesseract', '--version'), null);

  const aplicacion = join(raiz, 'LibreOffice.app');
  assert.equal(await versionLibreOffice(sistema, correr, aplicacion), null);
  mkdirSync(join(aplicacion, 'Contents'), { recursive: true });
  writeFileSync(join(aplicacion, 'Contents', 'Info.plist'), '26.8.2.2');
  assert.equal(await versionLibreOffice(sistema, correr, aplicacion), '26.8.2.2');
});

test('a un LibreOffice que no pasó su revisión no se le quita la marca de descargado', async () => {
  const { programa, raiz, sistema } = compuDePrueba('darwin');
  const aplicacion = join(raiz, 'LibreOffice.app');
  const correr: typeof todoLoQueDice = (ruta, ...resto) =>
    todoLoQueDice(join(sistema.entorno.PATH!, basename(ruta)), ...resto);
  const preparar = () => prepararLibreOfficeMac(aplicacion, 'file:///perfil', correr);
  const aprobado = (equipo: string) =>
    programa(
      'spctl',
      `echo "source=Notarized Developer ID" >&2; echo "origin=TDF (${equipo})" >&2`,
    );
  programa('codesign', 'exit 0');
  programa('xattr', `touch '${raiz}/sin-marca'`);
  programa('soffice', 'echo "LibreOffice 26.8.2.2 $1"');

  aprobado('OTRO');
  const ajeno = await preparar();
  assert.deepEqual(
    ['paso' in ajeno && ajeno.paso, existsSync(join(raiz, 'sin-marca'))],
    ['notarizada', false],
  );
  aprobado('7P5S3ZLCN7');
  assert.deepEqual(await preparar(), { ok: true, version: '26.8.2.2' });
  programa('codesign', 'exit 1');
  const rota = await preparar();
  assert.equal('paso' in rota && rota.paso, 'firma');
});

test('pasarla a Aplicaciones no pierde la que había ni toca una que está abierta', async () => {
  const compu = compuDePrueba('darwin', { instalada: true });
  const { raiz, correr, programa } = compu;
  const sistema = { ...compu.sistema, recursos: join(raiz, 'Descargas/Varemo.app/Contents/x') };
  const aplicaciones = join(raiz, 'Aplicaciones');
  const vieja = join(aplicaciones, 'Varemo.app');
  for (const carpeta of [sistema.recursos, vieja, join(raiz, '.Trash')])
    mkdirSync(carpeta, { recursive: true });
  writeFileSync(join(vieja, 'vieja'), '');
  const mover = (deja = true, aqui = sistema) =>
    crearMover({
      sistema: aqui,
      correr,
      aplicaciones,
      alAcabar: () => {},
      salida: { confirmarSalida: async () => deja, salirYa() {} },
    })();

  assert.deepEqual(await mover(true, { ...sistema, instalada: false }), {
    error: 'Aquí no se mueve.',
  });
  assert.deepEqual(await mover(false), { error: 'No se movió.' });
  programa('ps', `echo '${vieja}/Contents/MacOS/Varemo'`);
  programa('ditto', 'cp -R "$1" "$2"');
  assert.match(JSON.stringify(await mover()), /cierra la otra Varemo/);
  programa('ps', 'echo /sbin/launchd');
  programa('ditto', 'mkdir "$2"; exit 1');
  assert.match(JSON.stringify(await mover()), /puede faltar espacio/);
  assert.deepEqual([readdirSync(aplicaciones), readdirSync(vieja)], [['Varemo.app'], ['vieja']]);
  programa('ditto', 'cp -R "$1" "$2"');
  assert.deepEqual(await mover(), { ok: true });
  assert.deepEqual(
    [readdirSync(vieja), readdirSync(join(raiz, '.Trash')).length],
    [['Contents'], 1],
  );
});
