import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import {
  carpetaPasajera,
  escribirEntero,
  escribirEnteroYa,
  leerJson,
  leerJsonYa,
  mover,
} from './archivos.ts';

test('un archivo nunca se ve a medias, aunque maten al proceso mientras escribe', async () => {
  const casa = carpetaPasajera();
  const ruta = join(casa, 'estado.json');
  // El hijo reescribe sin parar con el mismo modo de escribir; se le mata en momentos distintos.
  const programa = `${escribirEnteroYa.toString()}
    const { mkdirSync, writeFileSync, renameSync, rmSync } = require('fs');
    const { dirname } = require('path');
    const provisional = r => r + '.tmp';
    // Windows no deja mientras alguien lee el de antes.
    const moverYa = (de, a) => {
      for (;;) try { return renameSync(de, a) } catch {}
    };
    for (let n = 0; ; n++) escribirEnteroYa(process.argv[1], JSON.stringify({ n, relleno: 'x'.repeat(200000), fin: n }));`;
  escribirEnteroYa(ruta, '{"n":-1,"fin":-1}');
  for (const espera of [1, 7, 15, 25]) {
    const hijo = spawn(process.execPath, ['-e', programa, ruta]);
    const antes = statSync(ruta).ino;
    while (hijo.exitCode === null && statSync(ruta).ino === antes)
      await new Promise(r => setTimeout(r, 5));
    await new Promise(r => setTimeout(r, espera));
    hijo.kill('SIGKILL');
    await new Promise(r => hijo.on('close', r));
    const leido = JSON.parse(readFileSync(ruta, 'utf8'));
    assert.equal(leido.n, leido.fin);
    assert.ok(leido.n >= 0, 'el hijo llegó a escribir');
  }
});

test('lo que falta o está roto se lee como nada, y una escritura que falla no deja restos', async () => {
  const casa = carpetaPasajera();
  writeFileSync(join(casa, 'roto.json'), '{"a":');
  assert.equal(await leerJson(join(casa, 'roto.json')), null);
  assert.equal(leerJsonYa(join(casa, 'no-hay.json')), null);
  await assert.rejects(escribirEntero(casa, 'una carpeta no se reemplaza'));
  assert.deepEqual(readdirSync(casa), ['roto.json']);
});

test('lo que un antivirus retiene un momento llega a su lugar; lo que no se puede falla enseguida', async () => {
  const mueve = async (...fallas: string[]) => {
    let veces = 0;
    const fin = await mover('a', 'b', async () => {
      const code = fallas[veces++];
      if (code) throw Object.assign(new Error(code), { code });
    }).then(
      () => 'llegó',
      error => error.code,
    );
    return [fin, veces];
  };
  assert.deepEqual(await mueve('EBUSY', 'EPERM'), ['llegó', 3]);
  assert.deepEqual(await mueve('ENOSPC'), ['ENOSPC', 1]);
});
