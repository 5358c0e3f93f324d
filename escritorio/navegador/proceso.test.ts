import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync, symlinkSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { acabarElDeAntes } from './proceso.ts';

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
