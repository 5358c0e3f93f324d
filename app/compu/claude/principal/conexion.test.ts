// Entrar desde Windows, donde Claude Code corre dentro de Linux y la página puede dar un código.
import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import { armarCasa } from '../../../asistente/sesiones/principal/de-prueba.ts';
import { compuConWindows } from '../../../cimientos/linux/principal/de-prueba.ts';
import { crearEstado } from '../../../cimientos/nucleo/principal/estado.ts';
import type { CuentaConectada } from '../../../fila/turnos/principal/cuenta_de_claude.ts';
import { crearConexion } from './conexion.ts';

test('el código pasa a quien lo espera, y del portapapeles sólo sale lo que es un código', async () => {
  const { suplente } = await armarCasa();
  const { sistema, linux, casa } = compuConWindows();
  const claude = join(casa, '.local/bin/claude');
  mkdirSync(dirname(claude), { recursive: true });
  writeFileSync(claude, `#!/bin/sh\nexec '${process.execPath}' '${suplente}' "$@"\n`, {
    mode: 0o755,
  });
  await linux.revisar();

  const estado = crearEstado();
  const avisos: string[] = [];
  estado.ventana = { decir: (_: string, dato: string) => avisos.push(dato) } as never;
  const abiertas: string[] = [];
  const leidas: unknown[] = [];
  /** Claude ya no la acepta, y Claude Code todavía la da por conectada. */
  let cuenta = 'la suya';
  let portapapeles = 'el saldo de un cliente';
  const { entrar, instalar, pegarCodigo, abrirPaginaCodigo } = crearConexion({
    estado,
    linux,
    sistema,
    entorno: () => ({ CLAUDE_CONFIG_DIR: join(casa, 'config') }),
    escritorio: {
      abrirConSuPrograma: async que => abiertas.push(que) > 0,
      portapapeles: { leerTexto: async () => portapapeles } as never,
    },
    preparandoLinux: () => true,
    prepararLinux: async () => ({ error: 'la que ya corría' }),
    carpeta: { anotarCuenta: async () => void leidas.push('papeles') },
    olvidarLimites: () => void leidas.push('sin los de antes'),
    preguntarLimites: async () => void leidas.push('límites'),
    fila: {
      conectada: () => ({ cuenta }) as CuentaConectada,
      async leerEstadoClaude(fresco) {
        leidas.push(fresco);
        cuenta = 'la del despacho';
        return null;
      },
      escribirCompu: async () => void leidas.push('compu'),
      vueltaFila: async () => void leidas.push('vuelta'),
    },
  });

  assert.deepEqual(await instalar(), { error: 'la que ya corría' }, 'Linux contesta, y no acaba');
  assert.deepEqual(await pegarCodigo('abc#def'), {
    ok: false,
    razon: 'sin-espera',
    codigo: 'abc#def',
  });
  const entro = entrar();
  while (abiertas.length === 0) await new Promise(r => setTimeout(r, 10));
  assert.deepEqual(await pegarCodigo(''), { ok: false, razon: 'vacio' });
  assert.deepEqual(await pegarCodigo(' sólo la mitad '), { ok: false, razon: 'incompleto' });
  assert.equal(await abrirPaginaCodigo(), true);
  assert.match(abiertas.at(-1)!, /^https:.*\?codigo$/);
  portapapeles = 'abc#\n def';
  assert.deepEqual(await pegarCodigo(''), { ok: true, codigo: 'abc#def' });
  assert.equal(await entro, true);
  assert.deepEqual(
    [leidas, avisos],
    [[true, 'sin los de antes', 'límites', 'papeles', 'compu', 'vuelta'], []],
    'la fila ya sabe de la cuenta nueva',
  );
});
