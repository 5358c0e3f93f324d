import assert from 'node:assert/strict';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../app/cimientos/nucleo/principal/archivos.ts';
import { abrirPagina } from '../escritorio/pagina_de_prueba.ts';
import { rutaDePowerShell } from '../escritorio/powershell.ts';
import { crearCursor } from './cursor.ts';
import { crearJs } from './pagina.ts';

test('el cursor de la compu va al punto de la página, con su letra, y dice dónde quedó', async () => {
  const SystemRoot = carpetaPasajera();
  const powershell = rutaDePowerShell({ SystemRoot });
  mkdirSync(dirname(powershell), { recursive: true });
  /** En su lugar, uno que apunta lo que se le pide. */
  const hace = (guion: string) =>
    writeFileSync(powershell, `#!/bin/sh\ncd '${SystemRoot}'\n${guion}\n`, { mode: 0o755 });
  const { ventana, cerrar } = await abrirPagina({ zoom: 1.15 });
  const piezas = {
    js: crearJs(ventana),
    ventana,
    zoom: () => 1.15,
    entorno: { SystemRoot },
  };
  try {
    hace(`case "$*" in *EncodedCommand*) echo '115,230 8'; exit;; esac
      echo x >> abiertos; echo cargando; echo ' listo '; while read -r punto; do echo "$punto" >> puntos; done; touch acabo`);
    const cursor = crearCursor(piezas);
    assert.match(await cursor.dondeCursor(), /se mandó a \?,\?; la ventana, /);
    assert.deepEqual(await Promise.all([cursor.cursorReal(), cursor.cursorReal()]), [true, true]);
    await cursor.moverCursorReal(100, 200);
    await cursor.moverCursorReal(0, 0);
    const puntos = join(SystemRoot, 'puntos');
    while (!existsSync(puntos) || !readFileSync(puntos, 'utf8').endsWith('0 0\n'))
      await new Promise(listo => setTimeout(listo, 20));
    assert.equal(readFileSync(puntos, 'utf8'), '115 230\n0 0\n');
    assert.equal(readFileSync(join(SystemRoot, 'abiertos'), 'utf8'), 'x\n');
    assert.match(
      await cursor.dondeCursor(),
      /^el cursor está en 115,230 de la pantalla y se mandó a 0,0; la ventana, .* y encima de todo$/,
    );

    hace('exit 1');
    const roto = crearCursor(piezas);
    assert.equal(await roto.cursorReal(), false);
    await roto.moverCursorReal(1, 1);
  } finally {
    await cerrar();
  }
});
