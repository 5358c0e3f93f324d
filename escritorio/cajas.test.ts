import assert from 'node:assert/strict';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { test } from 'node:test';
import { elegidores } from './cajas.ts';

test('en cada sistema se escoge con su programa, y los textos le llegan enteros', async t => {
  const casa = mkdtempSync(join(tmpdir(), 'varemo-elegir-'));
  const antes = process.env.PATH;
  t.after(() => {
    process.env.PATH = antes;
    rmSync(casa, { recursive: true });
  });
  process.env.PATH = [casa, antes].join(delimiter);
  /** Dónde le llega el título a cada programa. */
  const programas = {
    darwin: ['osascript', '$3'],
    win32: ['powershell.exe', '$ELEGIR_TITULO'],
    linux: ['zenity', '$(printf %s "$2" | cut -c9-)'],
  } as const;
  for (const [sistema, [programa, titulo]] of Object.entries(programas)) {
    const con = elegidores(false, sistema as NodeJS.Platform);
    const contesta = (guion: string) =>
      writeFileSync(join(casa, programa), `#!/bin/sh\n${guion}\n`, { mode: 0o755 });
    // La persona escoge justo lo que dice el título.
    contesta(`printf '%s\\n' "${titulo}"`);
    const raro = '/¿Cuál "auditoría" $HOME?';
    for (const [dicho, ruta] of [
      [`${raro}/`, raro],
      ['C:\\Ana\\', 'C:\\Ana'],
      ['C:\\', 'C:\\'],
    ] as const)
      assert.equal(await con.elegirCarpeta({ titulo: dicho }), ruta, sistema);
    contesta(`printf '/a b\\r\\n/ñ\\n'`);
    assert.deepEqual(await con.elegirArchivos({ titulo: '' }), ['/a b', '/ñ'], sistema);
    contesta('exit 1');
    assert.equal(await con.elegirCarpeta({ titulo: '' }), null, sistema);
    // Sólo hay una a la vez, y se va con la ventana.
    contesta('exec sleep 60');
    const abierta = con.elegirCarpeta({ titulo: '' });
    assert.equal(await con.elegirCarpeta({ titulo: '' }), null, sistema);
    con.cerrarCaja();
    assert.equal(await abierta, null, sistema);
  }
});
