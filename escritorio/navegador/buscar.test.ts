import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { buscarNavegadores } from './buscar.mjs';

test('también vale el navegador que la persona puso en lo suyo, sin permiso de administrador', () => {
  const casa = carpetaPasajera();
  const suyos = {
    darwin: 'Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
    win32: 'Google/Chrome/Application/chrome.exe',
  };
  for (const [sistema, suyo] of Object.entries(suyos)) {
    const ruta = join(casa, suyo);
    mkdirSync(dirname(ruta), { recursive: true });
    writeFileSync(ruta, '');
    const hallados = buscarNavegadores({ HOME: casa, LOCALAPPDATA: casa }, sistema);
    assert.ok(hallados.includes(ruta), sistema);
  }
});
