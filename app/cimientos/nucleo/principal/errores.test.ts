/*
 * Checks the handling of stray errors from two sides. The first test calls the handler directly,
 * with a desktop that only records its dialogs, and drives it through successive states. The
 * second bundles a small program, runs it in a child process whose stderr has no reader, and gets
 * the count of noted errors back over the IPC channel.
 */
import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { test } from 'node:test';
import { build } from 'esbuild';
import { paciencia } from '../../../../escritorio/paciencia.mjs';
import { SE_FUE } from '../../../../escritorio/tipos.ts';
import { Bitacora } from './bitacora.ts';
import { EscritorioDePrueba } from './de-prueba.ts';
import { crearAlFallar } from './errores.ts';
import { crearEstado } from './estado.ts';
import { RAIZ } from './lugares.ts';

test('un error suelto se anota siempre, y a la persona se le dice uno a la vez', async t => {
  t.mock.method(console, 'error', () => {});
  const { escritorio, cajas } = new EscritorioDePrueba();
  const estado = crearEstado();
  const bitacora = new Bitacora();
  const marcados: string[] = [];
  const alFallar = crearAlFallar({
    estado,
    escritorio,
    marca: { error: mensaje => marcados.push(mensaje) },
    anotar: texto => bitacora.anotar(texto),
  });
  alFallar(new Error(SE_FUE));
  alFallar(new Error('uno'));
  alFallar('dos');
  assert.equal(cajas.length, 1);
  assert.match(cajas[0]!.detalle!, /^Error: uno\n/);
  // The flag that blocks a second dialog is cleared in a promise's finally; setImmediate runs
  // after those microtasks, so the next error can open a dialog again.
  await new Promise(r => setImmediate(r));
  alFallar(undefined);
  assert.equal(cajas.length, 2);
  await new Promise(r => setImmediate(r));
  estado.saliendo = true;
  alFallar(new Error('al salir'));
  assert.equal(cajas.length, 2);
  // All five are marked, though only 'uno' and 'undefined' opened a dialog.
  assert.deepEqual(marcados, [SE_FUE, 'uno', 'dos', 'undefined', 'al salir']);
  assert.equal(bitacora.lista().length, 5);
});

test('con la terminal que la abrió ya cerrada, cada error se anota una vez y la aplicación sigue', {
  // Se arma con un programa de esta compu.
  skip: process.platform === 'win32',
}, async () => {
  const contents = `
    import { atraparErrores } from './errores.ts';
    let veces = 0;
    atraparErrores({ estado: { saliendo: true }, escritorio: {}, marca: { error() {} }, anotar: () => veces++ });
    process.once('message', () => {
      for (const ms of [0, 50])
        setTimeout(() => {
          throw new Error('uno');
        }, ms);
      setTimeout(() => process.send(veces), 200);
    });
    process.send('lista');`;
  const { outputFiles } = await build({
    stdin: { contents, resolveDir: `${RAIZ}/app/cimientos/nucleo/principal` },
    bundle: true,
    write: false,
    platform: 'node',
    format: 'esm',
  });
  const hijo = spawn(process.execPath, ['--input-type=module', '-e', outputFiles[0]!.text], {
    stdio: ['ignore', 'ignore', 'pipe', 'ipc'],
  });
  const reloj = setTimeout(() => hijo.kill('SIGKILL'), paciencia(20_000));
  // If the child exits first, this resolves with a phrase instead of hanging, and the comparison
  // with 2 fails.
  const dicho = () =>
    new Promise(listo => {
      hijo.once('message', listo);
      hijo.once('exit', () => listo('se quedó dando vueltas'));
    });
  await dicho();
  // The pipe must be closed before 'ya' is sent, so that both throws, at 0 and 50 ms, write to a
  // broken stderr. A failed write counted as another error would push the total past 2.
  await new Promise(listo => hijo.stderr!.once('close', listo).destroy());
  hijo.send('ya');
  assert.equal(await dicho(), 2);
  clearTimeout(reloj);
  hijo.kill();
});
