// Claude Code en la versión con que se probó Varemo, con el suplente y con programas chicos en el lugar
// de la Terminal y de PowerShell.
import assert from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import { chmodSync, existsSync, mkdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { delimiter, dirname, join } from 'node:path';
import { test } from 'node:test';
import { armarCasa, sistemaDePrueba } from '../../../../asistente/sesiones/principal/de-prueba.ts';
import { crearLinux } from '../../../../cimientos/linux/principal/crear.ts';
import { compuConWindows } from '../../../../cimientos/linux/principal/de-prueba.ts';
import { carpetaPasajera } from '../../../../cimientos/nucleo/principal/archivos.ts';
import { crearEstado } from '../../../../cimientos/nucleo/principal/estado.ts';
import type { ClaudeCodeCard } from '../../comun/version/tarjeta.ts';
import { crearVersionDeClaude } from './crear.ts';
import { guionDe, paraPowerShell } from './ventana.ts';

/**
 * One house shared by all the tests; what must not mix between them is kept apart in `compuCon`.
 */
const casa = await armarCasa();
/**
 * The versions in the tests are placed around these: 2.1.280 is below the minimum, 2.1.300 is the
 * tested one and 2.1.305 is newer but fails.
 */
const RANGO = { claude_code: { minima: '2.1.290', probada: '2.1.300', malas: ['2.1.305'] } };

/** Una compu cuyo Claude Code dice esa versión y no puede hacer `noPuede`. */
function compuCon(version: string, noPuede = '') {
  // A folder of its own for configuration, home and data, so what one test leaves on disk does not
  // reach the next.
  const propia = carpetaPasajera();
  const sistema = sistemaDePrueba(casa, {
    VAREMO_SUPLENTE_VERSION: version,
    VAREMO_SUPLENTE_NO_PUEDE: noPuede,
    CLAUDE_CONFIG_DIR: join(propia, 'config'),
    HOME: propia,
    SHELL: '/bin/sh',
  });
  // Tests change this object between checks. `rango`, `hora` and the environment are read through
  // functions, so a change counts from the next reading, without opening again.
  const compu = {
    rango: RANGO as object | null,
    sistema: { ...sistema, datos: join(propia, 'datos') },
    linux: crearLinux(sistema),
    hora: Date.now(),
    anotado: [] as string[],
    avisos: [] as ClaudeCodeCard[],
    abierto: [] as string[],
    // Each call is like starting the application again: a new `estado` over the same data folder,
    // with the notices and notes still piling up in the same lists.
    abrir() {
      const estado = crearEstado();
      estado.ventana = { decir: (_: string, dato: never) => compu.avisos.push(dato) } as never;
      const { sistema: suyo, linux } = compu;
      const abierta = crearVersionDeClaude({
        estado,
        linux,
        sistema: suyo,
        datos: suyo.datos,
        foto: false,
        anotar: (texto: string) => compu.anotado.push(texto),
        entorno: () => suyo.entorno,
        escritorio: {
          // `push` returns the new length, so this records what was asked for and answers that it
          // opened, without running anything.
          abrirConSuPrograma: async (que: string) => compu.abierto.push(que) > 0,
          segundosSinUso: async () => 601,
        } as never,
        versionNube: () => compu.rango,
        ahora: () => compu.hora,
        cadaVistazo: 20,
      });
      // Presses a button of the latest card, so the notice has to have arrived before `picar` is
      // called.
      const picar = (accion: 'luego' | 'terminal' | 'volver' | 'entendido') =>
        abierta.respuestas.accionClaudeCode({ accion, clave: compu.avisos.at(-1)?.clave ?? '' });
      return { ...abierta, estado, picar };
    },
  };
  mkdirSync(compu.sistema.datos, { recursive: true });
  return compu;
}

/**
 * Looks again every 10 ms until the condition holds, for notices that arrive on their own and not
 * from a call that can be awaited.
 */
const hasta = async (que: () => boolean) => {
  while (!que()) await new Promise(r => setTimeout(r, 10));
};

test('una versión vieja se pone al día sola, y si no puede instala la probada', async () => {
  const sinMalas = { claude_code: { ...RANGO.claude_code, malas: [] } };
  // Each case has what the program cannot do, the range and the notes expected. With nothing
  // blocked, updating is enough. With `update` blocked, 2.1.300 is installed instead. With 2.1.305
  // marked as failing, updating is not even tried.
  const casos = [
    ['', sinMalas, ['ya al día']],
    ['update', sinMalas, ['no subió', 'se instala la probada (2.1.300)', 'quedó la probada']],
    // Hay una más nueva que falla: al ponerse al día llegaría a ella.
    ['', RANGO, ['se instala la probada (2.1.300)', 'quedó la probada']],
  ] as const;
  for (const [noPuede, rango, hizo] of casos) {
    const compu = Object.assign(compuCon('2.1.280', noPuede), { rango });
    assert.equal((await compu.abrir().revisarClaudeCode('noche'))?.version, '2.1.300');
    const dicho = hizo.map(que => `claude code: ${que} (noche)`);
    // The first note is left out of the comparison; the rest must match in number and order.
    assert.deepEqual(compu.anotado.slice(1), dicho);
    assert.deepEqual(compu.avisos, [], 'lo que se arregla solo no se dice');
  }
});

test('lo que no se arregla solo se arregla en la terminal de la persona, sin que escriba nada', async () => {
  // With both `update` and `install` blocked, neither automatic way can work, and a card has to be
  // shown.
  const compu = compuCon('2.1.280', 'update,install');
  const { revisarClaudeCode, picar } = compu.abrir();
  await revisarClaudeCode('abrir');
  // The key carries the version it has and the minimum it did not reach, 2.1.290, not the tested
  // 2.1.300.
  assert.equal(compu.avisos.at(-1)?.clave, 'no_subio:2.1.280>2.1.290');
  assert.equal((await picar('terminal'))?.clave, 'en_terminal:2.1.280');
  const [guion] = compu.abierto;
  assert.equal(statSync(guion!).mode & 0o777, 0o700);
  // La Terminal lo corre con la casa de la persona, donde el instalador dejó a Claude Code.
  const { entorno } = compu.sistema;
  const suyo = join(entorno.HOME!, '.local/bin/claude');
  mkdirSync(dirname(suyo), { recursive: true });
  // Lets through only `update`, handing it to the `suplente`. The script looks for the program at
  // this path under `HOME`, so it must exist before the script runs.
  writeFileSync(suyo, `#!/bin/sh\n[ "$1" = update ] && exec '${casa.suplente}' "$@"\n`);
  chmodSync(suyo, 0o755);
  // Opening only wrote down the path, so the test runs the script itself. The block is emptied
  // just for this run, which is why the same `update` works now.
  const dicho = execFileSync(guion!, {
    env: { ...entorno, TERM: 'dumb', VAREMO_SUPLENTE_NO_PUEDE: '' },
    encoding: 'utf8',
  });
  assert.match(
    dicho,
    /\$ ~\/\.local\/bin\/claude update\nAl día: 2\.1\.300\n\nListo: ya puedes cerrar/,
  );
  assert.equal(existsSync(guion!), false, 'no queda nada de él');
  // Nothing is called here: the notice comes from the watch that `terminal` left running, which
  // looks often because of `cadaVistazo`.
  await hasta(() => compu.avisos.at(-1)?.clave === 'al_dia:2.1.300');
});

test('si la terminal deja una versión que falla, no se dice en verde', async () => {
  const compu = compuCon('2.1.280', 'update,install');
  const { revisarClaudeCode, picar } = compu.abrir();
  await revisarClaudeCode('abrir');
  await picar('terminal');
  // Changed after pressing the button, as if the terminal had left this version; the watch reads
  // it from the same environment object.
  compu.sistema.entorno.VAREMO_SUPLENTE_VERSION = '2.1.305';
  // The first notice is the one from opening, so the second is what the watch found.
  await hasta(() => compu.avisos.length > 1);
  assert.equal(compu.avisos.at(-1)?.clave, 'mala:2.1.305>2.1.300');
});

test('la tarjeta de lo que se arregló por su lado ya no espera a nadie', async () => {
  const compu = compuCon('2.1.280', 'update,install');
  const { revisarClaudeCode, respuestas } = compu.abrir();
  await revisarClaudeCode('abrir');
  assert.equal(compu.avisos.at(-1)?.tono, 'rojo');
  // With the block gone, the next periodic check can fix it alone.
  compu.sistema.entorno.VAREMO_SUPLENTE_NO_PUEDE = '';
  await revisarClaudeCode('cada_6_horas');
  // The null notice takes the card away from the window, and `claudeCode` must agree, so a window
  // that asks later does not bring it back.
  assert.deepEqual([compu.avisos.at(-1), await respuestas.claudeCode()], [null, null]);
});

test('quien dio por entendido que no había a cuál volver se entera cuando ya la hay', async () => {
  const compu = compuCon('2.1.300');
  const { revisarClaudeCode, picar } = compu.abrir();
  const malas = ['2.1.300', '2.1.305'];
  // There is no `probada` here and the installed version is among the failing ones, so there is
  // nothing to go back to.
  compu.rango = { claude_code: { malas } };
  await revisarClaudeCode('abrir');
  await picar('entendido');
  // Now 2.1.310 can be offered. Having acknowledged the earlier card must not silence this one, or
  // `volver` would have nothing to act on.
  compu.rango = { claude_code: { probada: '2.1.310', malas } };
  await revisarClaudeCode('cada_6_horas');
  assert.equal((await picar('volver'))?.clave, 'volvio:2.1.310');
});

test('de una que falla se vuelve a la probada, y nada la sube otra vez, tampoco al abrir de nuevo', async () => {
  const compu = compuCon('2.1.305');
  const { revisarClaudeCode, picar, estado } = compu.abrir();
  await revisarClaudeCode('abrir');
  assert.equal(compu.avisos.at(-1)?.clave, 'mala:2.1.305>2.1.300');
  // Al rato no contesta cuál es: el botón sigue sirviendo.
  const { entorno } = compu.sistema;
  // From here the program answers something that is not a version. The earlier card must survive
  // that check, and pressing `volver` gives the same card back instead of claiming it returned.
  entorno.VAREMO_SUPLENTE_VERSION = 'sin saber';
  await revisarClaudeCode('cada_6_horas');
  assert.equal((await picar('volver'))?.clave, 'mala:2.1.305>2.1.300');
  entorno.VAREMO_SUPLENTE_VERSION = '2.1.305';
  assert.equal((await picar('volver'))?.clave, 'volvio:2.1.300');
  // The brake keeps Claude Code from climbing to 2.1.305 again once it is back on 2.1.300.
  assert.equal(estado.claudeFrenado, true);

  // Sin saber la versión, o sin que la nube conteste, sigue valiendo.
  compu.rango = null;
  // A new `estado` that is braked before any check has run: the brake has to come from what the
  // first opening left in the data folder.
  const otra = compu.abrir();
  assert.equal(otra.estado.claudeFrenado, true);
  await otra.revisarClaudeCode('abrir');
  assert.equal(otra.estado.claudeFrenado, true);
  // Only a range that answers and no longer lists a failing version lifts the brake. The last
  // opening starts without it, so the release was kept too.
  compu.rango = { claude_code: { ...RANGO.claude_code, malas: [] } };
  await otra.revisarClaudeCode('abrir');
  assert.equal(compu.abrir().estado.claudeFrenado, false, 'ya no hay una más nueva que falle');
});

test('en Windows la orden va a Linux por PowerShell, que la muestra y la cierra sola', async () => {
  const compu = compuCon('2.1.280');
  const windows = compuConWindows();
  const powershell = join(windows.system32, 'WindowsPowerShell/v1.0/powershell.exe');
  mkdirSync(dirname(powershell), { recursive: true });
  // Writes to another name and then renames, so when `.pedido` appears it is already complete; the
  // test reads it as soon as it exists.
  writeFileSync(
    powershell,
    `#!/bin/sh\nprintf '%s' "$VAREMO_GUION" > "$0.p"; mv "$0.p" "$0.pedido"\n`,
    { mode: 0o755 },
  );
  const suyo = join(windows.casa, '.local/bin/claude');
  mkdirSync(dirname(suyo), { recursive: true });
  // Answers only `--version`. For anything else the condition fails and the script ends with 1, so
  // the automatic attempts fail and the card appears.
  writeFileSync(suyo, '#!/bin/sh\n[ "$1" = --version ] && echo "2.1.280 (Claude Code)"\n', {
    mode: 0o755,
  });
  // Replaced before `abrir`, which takes `linux` and `sistema` when it is called.
  Object.assign(compu, {
    linux: windows.linux,
    sistema: { ...compu.sistema, ...windows.sistema },
  });
  const { revisarClaudeCode, picar } = compu.abrir();
  await revisarClaudeCode('abrir');
  // The last hidden attempt went through the bash inside Linux and left its exit code in the
  // notes.
  assert.match(compu.anotado.join('\n'), /\(bash de Linux, escondido\): salió con \d+ \(abrir\)/);
  assert.equal(compu.avisos.at(-1)?.botones.at(-1)?.texto, 'Ponerlo al día en PowerShell');
  assert.match((await picar('terminal'))!.texto, /se cierra sola/);
  await hasta(() => existsSync(`${powershell}.pedido`));
  const guion = readFileSync(`${powershell}.pedido`, 'utf8');
  assert.ok(
    guion.includes("\r\nwsl -d Ubuntu --exec /bin/bash -lc '~/.local/bin/claude update'\r\n"),
    guion,
  );
});

test('un texto con apóstrofos llega igual a las dos ventanas', () => {
  // PowerShell also takes curly quotes as single quotes, so they are doubled just like the
  // straight one; otherwise the text would end at the first of them.
  assert.equal(paraPowerShell("l'agua ‘fría’"), "'l''agua ‘‘fría’’'");
  const guion = guionDe('actualizar', "printf '%s' 'así'", false);
  const archivo = join(carpetaPasajera(), 'uno.command');
  writeFileSync(archivo, guion, { mode: 0o755 });
  const PATH = [process.env.PATH, '/usr/bin'].join(delimiter);
  const dicho = execFileSync(archivo, { env: { PATH, TERM: 'dumb' }, encoding: 'utf8' });
  // The order is shown after `$` exactly as written, and the next line is what it printed when
  // run, so the quotes survived both uses.
  assert.ok(dicho.includes("$ printf '%s' 'así'\nasí\n"), dicho);
});
