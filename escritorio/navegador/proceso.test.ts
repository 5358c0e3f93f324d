import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { acabarElDeAntes, encender } from './proceso.ts';

test('quien tiene tomada la carpeta se termina sólo si es un navegador de ella', async t => {
  const perfil = mkdtempSync(join(tmpdir(), 'varemo-perfil-'));
  t.after(() => rmSync(perfil, { recursive: true }));
  const tomar = (carpeta: string) => {
    const espera = ['-e', 'setInterval(() => {}, 1000)', '--', `--user-data-dir=${carpeta}`];
    const hijo = spawn(process.execPath, espera, { stdio: 'ignore' });
    rmSync(join(perfil, 'SingletonLock'), { force: true });
    symlinkSync(`una-compu-${hijo.pid}`, join(perfil, 'SingletonLock'));
    return hijo;
  };
  // El número que quedó apuntado ya es de otro programa.
  const ajeno = tomar('/otra');
  acabarElDeAntes(perfil);
  const suyo = tomar(perfil);
  const acabo = once(suyo, 'exit');
  acabarElDeAntes(perfil);
  assert.deepEqual(await acabo, [null, 'SIGKILL']);
  assert.equal(ajeno.signalCode, null);
  ajeno.kill();
});

test('un navegador que soltó sus tubos y sigue con su ventana se termina', async t => {
  const perfil = mkdtempSync(join(tmpdir(), 'varemo-perfil-'));
  t.after(() => rmSync(perfil, { recursive: true }));
  const programa = join(perfil, 'sordo');
  writeFileSync(programa, '#!/bin/sh\nexec 3<&- 4>&-\nexec sleep 600\n', { mode: 0o755 });
  const como = { perfil, direccion: 'about:blank', ancho: 400, alto: 300, sinVentana: true };
  await encender({ programa, ...como }).acabado;
});
