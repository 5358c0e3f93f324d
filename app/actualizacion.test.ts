// Una copia instalada de la aplicación de verdad se entera de una versión nueva, la baja, se reinicia para
// instalarla, y lo que queda está completo.
import assert from 'node:assert/strict';
import { spawnSync } from 'node:child_process';
import { copyFileSync, mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { pathToFileURL } from 'node:url';
import { version } from '../package.json';
import { PYTHON } from '../plugin/de-prueba.ts';
import { abrirNube } from '../suplentes/nube/servidor.ts';
import { carpetaPasajera, leerJsonYa } from './cimientos/nucleo/principal/archivos.ts';
import { ARMADO, RAIZ } from './cimientos/nucleo/principal/lugares.ts';
import { abrirAplicacion } from './de-prueba.ts';

test('de una versión a la que sigue', async t => {
  const raiz = carpetaPasajera();
  const nube = await abrirNube(join(raiz, 'nube'), { falla: 'sin-nube' });
  t.after(() => nube.cerrar());
  const [casa, copia] = [join(raiz, 'casa'), join(raiz, 'Varemo')];
  mkdirSync(join(casa, '.varemo'), { recursive: true });
  copyFileSync(nube.config, join(casa, '.varemo/nube.json'));
  function publicar(...mas: string[]) {
    const url = `${nube.direccion}/versiones`;
    const donde = ['--carpeta', nube.publicadas, '--url', url, '--llave', join(raiz, 'llave.pem')];
    const orden = [join(RAIZ, 'herramientas/publicar.mjs'), ...donde, ...mas];
    const { status, stderr } = spawnSync(process.execPath, orden, { encoding: 'utf8' });
    assert.equal(status, 0, stderr);
  }
  const nueva = version.replace(/\d+$/, ultima => String(Number(ultima) + 1));
  publicar('--instalar', copia);
  publicar('--version', nueva);

  const programa = join(copia, 'versiones', version, 'dist/programas/main.js');
  const entorno = { VAREMO_NUBE_URL: nube.direccion, VAREMO_PYTHON: PYTHON };
  const app = await abrirAplicacion(casa, { ...entorno, APLICACION: pathToFileURL(programa).href });
  t.after(app.cerrar);
  // Al volver la nube se le pregunta qué versiones hay, sin esperar a que toque.
  await app.ver('varemo.revisarRed()');
  nube.falla = 'bien';
  await app.ver('varemo.revisarRed()');
  await app.hasta(`varemo.version().then(({ letrero }) => letrero?.estado === 'lista')`);
  await app.ver(`varemo.accionVersion('ahora')`).catch(() => {});
  await app.cerrar();
  assert.deepEqual(leerJsonYa(join(copia, 'version.json')), {
    abre: nueva,
    antes: version,
    estreno: 0,
  });

  const humo = join(raiz, 'humo.json');
  const { status } = spawnSync(process.execPath, [join(copia, 'abrir.mjs')], {
    env: {
      ...process.env,
      ...entorno,
      VAREMO_HUMO: humo,
      HOME: casa,
      VAREMO_DATOS: join(casa, 'datos'),
      VAREMO_CLAUDE: join(ARMADO, 'programas/claude.js'),
    },
  });
  assert.equal(status, 0);
  const {
    version: abierta,
    empaquetada,
    actualizador,
    ok,
  } = JSON.parse(readFileSync(humo, 'utf8'));
  assert.deepEqual([abierta, empaquetada, ok], [nueva, true, true]);
  assert.equal(actualizador, `${nube.direccion}/versiones`);
});
