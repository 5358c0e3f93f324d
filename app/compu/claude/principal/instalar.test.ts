/*
 * Runs `instalarClaude` for real against a pretend `curl`, once on a Linux machine and once on a
 * simulated Windows that goes through Linux. The file `como` tells that `curl` how to behave, and
 * `pedido` keeps the arguments it received. The script it prints goes to bash, which leaves a
 * `claude` in the same folder, where `estado` then looks for it. Each case must therefore write
 * `como` before installing.
 */
import assert from 'node:assert/strict';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { test } from 'node:test';
import { estado } from '../../../asistente/sesiones/principal/programa/claude.ts';
import { crearLinux } from '../../../cimientos/linux/principal/crear.ts';
import { compuConWindows } from '../../../cimientos/linux/principal/de-prueba.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { instalarClaude } from './instalar.ts';

/** Hace de `curl`: baja el instalador de mentiras, entero, a medias o sin internet. */
const CURL = `#!/bin/sh
aqui=$(dirname "$0")
echo "$*" > "$aqui/pedido"
case $(cat "$aqui/como") in
  sin-red) exit 6 ;;
  a-medias) echo 'echo va'; exit 18 ;;
  vacio) exit 0 ;;
  *) cat <<'FIN'
mkdir -p "$DONDE" && printf '#!/bin/sh\\necho "2.1.300 $1"' > "$DONDE/claude" && chmod 755 "$DONDE/claude"
echo "$1" > "$DONDE/canal"
FIN
esac`;

const NO_QUEDO = { error: 'No se pudo instalar Claude Code. Vuelve a intentarlo.' };

function compuCon(windows: boolean) {
  const aqui = windows ? compuConWindows() : null;
  const casa = aqui?.casa ?? carpetaPasajera();
  const bin = join(casa, '.local/bin');
  mkdirSync(bin, { recursive: true });
  writeFileSync(join(bin, 'curl'), CURL, { mode: 0o755 });
  // `bin` goes first so the pretend `curl` wins over a real one; the rest of the path still
  // provides `cat`, `mkdir` and `chmod`.
  const entorno = { PATH: [bin, process.env.PATH].join(delimiter), DONDE: bin };
  const sistema = aqui?.sistema ?? { plataforma: 'linux' as const, entorno: { PATH: bin } };
  const equipo = {
    sistema: { ...sistema, casa, datos: casa },
    linux: aqui?.linux ?? crearLinux(sistema as never),
  };
  return { bin, entorno, equipo };
}

for (const windows of [false, true])
  test(`${windows ? 'dentro de Linux' : 'aquí'}, sólo cuenta como instalado lo que de verdad quedó`, async () => {
    const { bin, entorno, equipo } = compuCon(windows);
    if (windows) {
      await equipo.linux.revisar();
      // A Linux sólo cruzan las variables de la aplicación.
      writeFileSync(join(bin, 'curl'), CURL.replaceAll('$DONDE', bin), { mode: 0o755 });
    }
    const como = (que: string) => writeFileSync(join(bin, 'como'), que);
    const instalar = () =>
      instalarClaude({
        equipo,
        entorno: () => entorno,
        estado: () => estado(equipo, entorno),
      });
    // The failures go before the good case because that one leaves a `claude` behind, and `vacio`
    // would then pass as installed. With `a-medias` bash itself ends well and only `pipefail` lets
    // the 18 through; with `vacio` the code is 0 and only asking `estado` again shows that nothing
    // is there.
    for (const falla of ['sin-red', 'a-medias', 'vacio']) {
      como(falla);
      assert.deepEqual(await instalar(), NO_QUEDO, falla);
    }
    como('bien');
    assert.deepEqual(await instalar(), { ok: true });
    // The word reaches the script as `$1` through `bash -s stable`, and `echo` adds the line
    // break.
    assert.equal(readFileSync(join(bin, 'canal'), 'utf8'), 'stable\n');
    assert.equal(
      readFileSync(join(bin, 'pedido'), 'utf8'),
      '-fsSL https://claude.ai/install.sh\n',
      'el instalador oficial, y nada más',
    );
  });
