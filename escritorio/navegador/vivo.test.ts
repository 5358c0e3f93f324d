import assert from 'node:assert/strict';
import {
  chmodSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { buscarNavegador } from './buscar.mjs';
import { abrirNavegador } from './vivo.ts';

// En los demás sistemas no basta con cambiar el camino de búsqueda.
const soloEnLinux = { skip: process.platform !== 'linux' };

test(
  'si al navegador no lo dejan obedecer se usa otro, y si no hay se dice qué hacer',
  soloEnLinux,
  async () => {
    const casa = mkdtempSync(join(tmpdir(), 'varemo-'));
    const programas = join(casa, 'programas');
    mkdirSync(programas);
    const bueno = buscarNavegador()!;
    // Como lo deja quien administra la compu: abre su ventana, lo escribe y no contesta nada.
    const impedido = join(programas, 'chromium');
    writeFileSync(
      impedido,
      `#!/bin/sh\necho abierto >> ${casa}/veces\necho 'DevTools remote debugging is disallowed by the system admin.' >&2\nexec /bin/sleep 60\n`,
    );
    chmodSync(impedido, 0o755);
    const { PATH, VAREMO_NAVEGADOR } = process.env;
    delete process.env.VAREMO_NAVEGADOR;
    const abrir = () =>
      abrirNavegador(
        {
          perfil: join(casa, 'perfil'),
          direccion: 'data:text/html,hola',
          ancho: 400,
          alto: 300,
          sinVentana: true,
          apariencia: { fondo: '#FFFFFF', zoom: 1 },
        },
        { alSuceso() {}, alCerrarse() {}, alMorir() {}, alCaerse() {} },
      );
    try {
      process.env.PATH = programas;
      await assert.rejects(abrir, /Instala otro .* o pídele que permita/);
      symlinkSync(bueno, join(programas, 'google-chrome'));
      process.env.PATH = `${programas}:/usr/bin:/bin`;
      for (let vez = 0; vez < 2; vez++) await (await abrir()).cerrar();
      // La segunda vez ya se sabe cuál sirve.
      assert.equal(readFileSync(join(casa, 'veces'), 'utf8'), 'abierto\n'.repeat(2));
    } finally {
      process.env.PATH = PATH;
      if (VAREMO_NAVEGADOR) process.env.VAREMO_NAVEGADOR = VAREMO_NAVEGADOR;
      rmSync(casa, { recursive: true, force: true, maxRetries: 5 });
    }
  },
);

test('la ventana que cierran mientras la aplicación está ocupada también avisa', async () => {
  const casa = mkdtempSync(join(tmpdir(), 'varemo-'));
  const perfil = join(casa, 'perfil');
  const cerrada = new Promise<void>((alCerrarse, alMorir) => {
    void abrirNavegador(
      {
        perfil,
        direccion: 'data:text/html,<script>close()</script>',
        ancho: 400,
        alto: 300,
        sinVentana: true,
        apariencia: { fondo: '#FFFFFF', zoom: 1 },
      },
      { alSuceso() {}, alCerrarse, alMorir, alCaerse() {} },
    );
  });
  while (!existsSync(perfil)) await new Promise(setImmediate);
  // Mientras, se abre y se cierra.
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 3000);
  await cerrada;
  rmSync(casa, { recursive: true, force: true, maxRetries: 5 });
});
