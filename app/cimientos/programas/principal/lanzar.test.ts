import assert from 'node:assert/strict';
import { spawn, spawnSync } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { build } from 'esbuild';
import { carpetaPasajera } from '../../nucleo/principal/archivos.ts';
import { RAIZ } from '../../nucleo/principal/lugares.ts';

const vive = (pid: number) => {
  const estado = spawnSync('ps', ['-o', 'stat=', '-p', String(pid)])
    .stdout.toString()
    .trim();
  return estado !== '' && !estado.startsWith('Z');
};

test('si matan a la aplicación de golpe, sus programas y los que ellos abrieron acaban', async () => {
  const casa = carpetaPasajera();
  await build({
    entryPoints: [join(RAIZ, 'app/cimientos/programas/principal/lanzar.ts')],
    bundle: true,
    platform: 'node',
    format: 'esm',
    outfile: join(casa, 'lanzar.mjs'),
  });
  // Uno con un nieto, uno que no hace caso a las buenas, uno que ya acabó y uno suelto.
  writeFileSync(
    join(casa, 'principal.mjs'),
    `import { lanzar } from './lanzar.mjs';
    const sh = (guion, opciones) => lanzar('/bin/sh', ['-c', guion], { stdio: ['ignore', 'inherit', 'ignore'], ...opciones });
    sh('true').on('exit', () => {
      sh('sleep 60 & echo $! $$; wait');
      sh('trap "" TERM; echo $$; while :; do sleep 0.1; done');
      sh('echo suelto $$; exec sleep 60', { suelto: true });
    });
    setInterval(() => {}, 1000);`,
  );
  const principal = spawn(process.execPath, [join(casa, 'principal.mjs')], {
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  let dicho = '';
  for await (const parte of principal.stdout) {
    dicho += parte;
    if (dicho.split('\n').length > 3) break;
  }
  const suelto = Number(/suelto (\d+)/.exec(dicho)![1]);
  const pids = dicho
    .match(/\d+/g)!
    .map(Number)
    .filter(pid => pid !== suelto);
  try {
    assert.equal(pids.length, 3);
    assert.ok([...pids, suelto].every(vive));
    principal.kill('SIGKILL');
    const tope = Date.now() + 30_000;
    while (pids.some(vive) && Date.now() < tope) await new Promise(r => setTimeout(r, 50));
    assert.deepEqual(pids.filter(vive), []);
    assert.ok(vive(suelto));
  } finally {
    for (const pid of [...pids, suelto]) if (vive(pid)) process.kill(pid, 'SIGKILL');
  }
});
