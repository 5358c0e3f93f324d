import assert from 'node:assert/strict';
import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtempSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { fileURLToPath } from 'node:url';
import { tomarTurno } from './turno.ts';

const YO = fileURLToPath(import.meta.url);

// El mismo archivo es el programa que compite: dice si le tocó, y si le tocó, se queda.
if (process.env.TURNO_DE) {
  setInterval(() => {}, 1000);
  const mio = await tomarTurno(
    process.env.TURNO_DE,
    () => console.log('llegó otro'),
    () => console.log('sin avisar'),
    process.env.SISTEMA as NodeJS.Platform | undefined,
  );
  console.log(mio ? 'mío' : 'de otro');
  if (!mio) process.exit(0);
} else {
  const aspirante = (casa: string, datos: string, entorno: NodeJS.ProcessEnv = {}) => {
    const hijo = spawn(process.execPath, [YO], {
      env: { ...process.env, TURNO_DE: datos, TMPDIR: casa, ...entorno },
      cwd: casa,
    });
    let dicho = '';
    hijo.stdout.on('data', d => {
      dicho += d;
    });
    const dijo = async (que: RegExp) => {
      for (let hallado = null; ; await new Promise(r => setTimeout(r, 10))) {
        hallado = que.exec(dicho);
        if (hallado) return hallado[0];
      }
    };
    return { hijo, dijo };
  };
  const matar = (hijo: ChildProcess) =>
    new Promise(r => {
      hijo.on('close', r);
      hijo.kill('SIGKILL');
    });

  // Una ruta corta y una que no cabe en el nombre de un canal.
  for (const nombre of ['datos', 'd'.repeat(120)])
    test(`de los que abren a la vez queda uno, también tras una muerte (${nombre.length} letras)`, async () => {
      const casa = mkdtempSync(join(tmpdir(), 'varemo-turnos-'));
      const datos = join(casa, nombre);
      let anterior: ChildProcess | null = null;
      try {
        for (let vuelta = 0; vuelta < 4; vuelta++) {
          if (anterior) await matar(anterior);
          const todos = Array.from({ length: 8 }, () => aspirante(casa, datos));
          const turnos = await Promise.all(todos.map(a => a.dijo(/mío|de otro/)));
          assert.equal(turnos.filter(t => t === 'mío').length, 1);
          const dueno = todos[turnos.indexOf('mío')]!;
          await dueno.dijo(/llegó otro/);
          anterior = dueno.hijo;
        }
        // Windows lleva sus permisos de otro modo.
        if (process.platform !== 'win32') assert.equal(statSync(datos).mode & 0o777, 0o700);
      } finally {
        if (anterior) await matar(anterior);
        rmSync(casa, { recursive: true });
      }
    });

  // Fuera de Windows, el canal de quien murió sigue ahí y no contesta: como el de un administrador en Windows.
  test('si a quien tiene el turno en Windows no se le puede avisar, la segunda lo dice y se va', {
    skip: process.platform === 'win32',
  }, async () => {
    const casa = mkdtempSync(join(tmpdir(), 'varemo-turnos-'));
    const abrir = () => aspirante(casa, join(casa, 'datos'), { SISTEMA: 'win32' });
    const primera = abrir();
    await primera.dijo(/mío/);
    await matar(primera.hijo);
    const { hijo, dijo } = abrir();
    const acabo = new Promise(r => hijo.on('close', r));
    await dijo(/sin avisar\nde otro/);
    await acabo;
    rmSync(casa, { recursive: true });
  });
}
