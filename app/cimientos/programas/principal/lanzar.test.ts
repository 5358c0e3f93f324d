import assert from 'node:assert/strict';
import { spawn, spawnSync } from 'node:child_process';
import { test } from 'node:test';
import { fileURLToPath } from 'node:url';
import { lanzar } from './lanzar.ts';

const YO = fileURLToPath(import.meta.url);
const QUIEN = 'PRUEBA_LANZAR';

function vive(pid: number): boolean {
  if (process.platform === 'win32')
    try {
      return process.kill(pid, 0);
    } catch {
      return false;
    }
  const estado = spawnSync('ps', ['-o', 'stat=', '-p', String(pid)])
    .stdout.toString()
    .trim();
  return estado !== '' && !estado.startsWith('Z');
}

/** El mismo archivo es la aplicación que van a matar y los programas que ella abre. */
const PAPELES: Record<string, () => void> = {
  aplicacion() {
    const abrir = (quien: string, suelto = false) =>
      lanzar(process.execPath, [YO], {
        entorno: { ...process.env, [QUIEN]: quien },
        stdio: ['ignore', 'inherit', 'ignore'],
        suelto,
      });
    abrir('acaba').on('exit', () => {
      abrir('conNieto');
      abrir('terco');
      abrir('suelto', true);
    });
  },
  acaba: () => process.exit(),
  conNieto() {
    spawn(process.execPath, [YO], {
      env: { ...process.env, [QUIEN]: 'nieto' },
      stdio: ['ignore', 'inherit', 'ignore'],
    });
  },
  nieto() {},
  /** No hace caso a las buenas. */
  terco: () => void process.on('SIGTERM', () => {}),
  suelto() {},
};

const quien = process.env[QUIEN];
if (quien) {
  PAPELES[quien]!();
  console.log(quien, process.pid);
  setInterval(() => {}, 1000);
} else
  test('si matan a la aplicación de golpe, sus programas y los que ellos abrieron acaban', async () => {
    const aplicacion = spawn(process.execPath, [YO], {
      env: { ...process.env, [QUIEN]: 'aplicacion' },
      stdio: ['ignore', 'pipe', 'inherit'],
    });
    let dicho = '';
    for await (const parte of aplicacion.stdout) {
      dicho += parte;
      if (dicho.split('\n').length > 5) break;
    }
    const pids = new Map(
      [...dicho.matchAll(/(\w+) (\d+)/g)].map(([, uno, pid]) => [uno, Number(pid)]),
    );
    const suelto = pids.get('suelto')!;
    const suyos = ['conNieto', 'nieto', 'terco'].map(uno => pids.get(uno)!);
    try {
      assert.ok([...suyos, suelto].every(vive), dicho);
      aplicacion.kill('SIGKILL');
      const tope = Date.now() + 30_000;
      while (suyos.some(vive) && Date.now() < tope) await new Promise(r => setTimeout(r, 50));
      assert.deepEqual(suyos.filter(vive), []);
      assert.ok(vive(suelto));
    } finally {
      for (const pid of [...suyos, suelto]) if (vive(pid)) process.kill(pid, 'SIGKILL');
    }
  });
