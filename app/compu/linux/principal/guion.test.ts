// El guion de Linux de verdad, con los programas que instalan cosas cambiados por unos que sólo apuntan.
import assert from 'node:assert/strict';
import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, readlinkSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { RAIZ } from '../../../cimientos/nucleo/principal/lugares.ts';
import { limpiar } from './renglones.ts';

/** Hace de todos: lo que corre como otra cuenta corre como ésta, y lo que instala deja un programa. */
const FALSO = `#!/bin/bash
como=$(basename "$0")
echo "$como $*" >> "$AQUI/ordenes"
deja() { mkdir -p "$(dirname "$1")"; printf '#!/bin/sh\\necho bien' > "$1"; chmod 755 "$1"; }
[ -f "$AQUI/falla-$como" ] && { cat "$AQUI/falla-$como"; exit 1; }
case $como in
  id) [ "$2" = daemon ] && echo 1 || { [ -f "$AQUI/cuenta-$2" ] && echo 1000; } ;;
  useradd) touch "$AQUI/cuenta-\${@: -1}"; mkdir -p "$AQUI/casa" ;;
  getent) echo "$2:x:1000:100::$AQUI/casa:/bin/bash" ;;
  runuser) shift 3; exec "$@" ;;
  apt-get)
    if [ -p "$AQUI/espera" ]; then echo apt; cat "$AQUI/espera"; fi
    case "$*" in
      *--fix-broken*) rm -f "$AQUI/le-falta" ;;
      *--reinstall*tesseract-ocr) rm -f "$AQUI/a-medias" ;;
      *install*) [ ! -f "$AQUI/le-falta" ] ;;
    esac ;;
  dpkg-query) echo 'ok curl'; [ ! -f "$AQUI/a-medias" ] || echo 'reinstreq tesseract-ocr' ;;
  python3*)
    [ "$1" = -c ] && { [ "$como" = python3.11 ] || [ ! -f "$AQUI/ubuntu-viejo" ]; exit; }
    [ "$2" = venv ] && deja "$3/bin/python3" ;;
  curl) echo 'mkdir -p "$HOME/.local/bin"; printf "#!/bin/sh\\necho 2.1" > "$HOME/.local/bin/claude"; chmod 755 "$HOME/.local/bin/claude"' ;;
  install) cat > "$AQUI/wsl.conf" ;;
esac`;

/**
 * Each script is started detached and leads its own process group, so the negative pid in `after`
 * also reaches whatever a script left running. A group that is already gone makes `kill` throw,
 * which is ignored.
 */
const abiertos: ChildProcess[] = [];
after(() => {
  for (const { pid } of abiertos) {
    try {
      process.kill(-pid!, 'SIGKILL');
    } catch {
      // Ya acabó.
    }
  }
});

/**
 * Builds a temporary folder where one fake is written under every program name and picks its part
 * from the name it was called by. Tests steer the fakes with files in that folder: `falla-X` makes
 * X print that file and exit 1, and other markers stand for a half-finished install or an old
 * Python. Each call is appended to `ordenes`, which tests read afterwards.
 */
function compu() {
  const aqui = carpetaPasajera();
  const programas = join(aqui, 'programas');
  mkdirSync(programas);
  const cuales =
    'id useradd getent runuser dpkg dpkg-query apt-get python3 python3.11 curl soffice pdftotext tesseract install';
  for (const cual of cuales.split(' '))
    writeFileSync(join(programas, cual), FALSO, { mode: 0o755 });

  // The fakes go first in PATH so they hide the real programs, while the rest of PATH still
  // supplies the ordinary tools they use.
  function correr(cuenta: string) {
    const hijo = spawn('/bin/bash', [join(RAIZ, 'windows/preparar_linux.sh'), cuenta], {
      detached: true,
      env: {
        PATH: `${programas}:${process.env.PATH}`,
        AQUI: aqui,
        TMPDIR: aqui,
        VAREMO_REQUISITOS: '/mnt/c/mis cosas/requirements.txt',
      },
    });
    abiertos.push(hijo);
    // Holds the lines of both outputs without the blank ones. It is complete once `acabo`
    // resolves, because `close` waits for both streams to end.
    const dicho: string[] = [];
    let alDecir = () => {};
    for (const flujo of [hijo.stdout, hijo.stderr])
      flujo.setEncoding('utf8').on('data', (texto: string) => {
        dicho.push(...texto.split('\n').map(limpiar).filter(Boolean));
        alDecir();
      });
    return {
      hijo,
      dicho,
      acabo: new Promise<number | null>(listo => hijo.on('close', listo)),
      // Checks at once as well as on new text, so a line said earlier counts too. There is a
      // single `alDecir`, so a new wait replaces the previous one.
      dijo: (que: string) =>
        new Promise<void>(listo => {
          alDecir = () => dicho.includes(que) && listo();
          alDecir();
        }),
    };
  }
  const leer = (nombre: string) => readFileSync(join(aqui, nombre), 'utf8');
  return { aqui, correr, leer };
}

/**
 * Reads just the last character, which is enough while steps have one digit: `varemo: paso 4`
 * gives 4.
 */
const pasos = (dicho: readonly string[]) =>
  dicho.filter(uno => uno.startsWith('varemo: paso')).map(uno => Number(uno.slice(-1)));

test('deja la cuenta, sus programas y, hasta el final, lo que hace que Linux cuente como listo', async () => {
  const { aqui, correr, leer } = compu();
  writeFileSync(join(aqui, 'falla-tesseract'), 'no arranca');
  const primera = correr('José Pérez');
  assert.equal(await primera.acabo, 1);
  assert.deepEqual(primera.dicho.slice(-2), ['no arranca', 'varemo: falta: el lector de imágenes']);
  // The fake `install` writes `wsl.conf` from its input, so the file's absence shows the script
  // stopped before that call.
  assert.equal(existsSync(join(aqui, 'wsl.conf')), false, 'a medias no está listo');
  assert.equal(existsSync(join(aqui, 'casa/.local/share/varemo/python')), false);

  rmSync(join(aqui, 'falla-tesseract'));
  // La compu se apagó a media instalación: apt no pone nada más hasta que se arregle lo que dejó.
  for (const dejo of ['le-falta', 'a-medias']) writeFileSync(join(aqui, dejo), '');
  // With `le-falta` a plain install fails until `--fix-broken` is run, and `a-medias` keeps being
  // reported until tesseract-ocr is reinstalled. Ending with 0 therefore needs the repair first.
  const segunda = correr('José Pérez');
  assert.equal(await segunda.acabo, 0, segunda.dicho.join('\n'));
  assert.deepEqual(pasos(segunda.dicho), [3, 4, 5, 6, 7]);
  // The accented letters and the space are dropped and the rest is lowercased: `José Pérez`
  // becomes `josprez`.
  assert.match(leer('wsl.conf'), /\[boot\]\nsystemd=true\n\[user\]\ndefault=josprez\n$/);
  assert.match(readlinkSync(join(aqui, 'casa/.local/share/varemo/python')), /^entorno\.\w+\/abre$/);
  assert.equal(existsSync(join(aqui, 'a-medias')), false, 'se puso otra vez');
  const ordenes = leer('ordenes').split('\n');
  // `ordenes` gathers both runs, so one `useradd` and one `curl` mean the second run skipped them
  // even though it announced all its steps again.
  const cuantas = (que: string) => ordenes.filter(orden => orden.startsWith(que)).length;
  assert.deepEqual([cuantas('useradd'), cuantas('curl')], [1, 1], 'lo hecho no se repite');
});

test('un Ubuntu de hace años recibe otro Python, y si no se puede se dice', async () => {
  const { aqui, correr, leer } = compu();
  writeFileSync(join(aqui, 'ubuntu-viejo'), '');
  // With `ubuntu-viejo` the fake `python3` fails its `-c` check and only `python3.11` passes.
  // Breaking that one too leaves no usable Python until the file is removed.
  writeFileSync(join(aqui, 'falla-python3.11'), '');
  const sinOtro = correr('ana');
  assert.equal(await sinOtro.acabo, 1);
  assert.equal(sinOtro.dicho.at(-1), 'varemo: error: ubuntu');
  rmSync(join(aqui, 'falla-python3.11'));
  assert.equal(await correr('ana').acabo, 0);
  assert.match(leer('ordenes'), /^python3\.11 -m venv /m);
});

test('el nombre de una cuenta del sistema, o uno sin letras, no se toma', async () => {
  for (const [pedida, queda] of [
    ['Daemon', 'varemo-daemon'],
    ['123 你好', 'varemo'],
  ] as const) {
    const { aqui, correr, leer } = compu();
    // Python fails because only the account name matters here; the exit code is not looked at. The
    // fake `id` knows `daemon`, which forces the prefix, and the `$` in the pattern keeps `varemo`
    // from matching a longer name.
    writeFileSync(join(aqui, 'falla-python3'), '');
    await correr(pedida).acabo;
    assert.match(leer('ordenes'), new RegExp(`^useradd .* ${queda}$`, 'm'));
  }
});

test('si matan a la que corre, la siguiente espera a lo que dejó instalando y luego termina', async () => {
  const { aqui, correr } = compu();
  const espera = join(aqui, 'espera');
  // Node has no call to create a named pipe. The fake `apt-get` says `apt` and then blocks reading
  // it, which holds the install open.
  await new Promise(listo => spawn('mkfifo', [espera]).on('close', listo));
  const cortada = correr('ana');
  await cortada.dijo('apt');
  // The positive pid kills only the script; its `apt-get` stays alive in the group.
  process.kill(cortada.hijo.pid!, 'SIGKILL');

  const otra = correr('ana');
  await otra.dijo('varemo: paso 4');
  assert.deepEqual(pasos(otra.dicho), [4], 'dice en qué paso va la que espera');
  // Lo que quedó instalando acaba.
  rmSync(espera);
  // The pipe has to be gone before this, or the waiting run's own `apt-get` would block on it too.
  // The group still exists while a member lives, even with its leader dead.
  process.kill(-cortada.hijo.pid!, 'SIGKILL');
  assert.equal(await otra.acabo, 0, otra.dicho.join('\n'));
  // The first 4 is the step of the run it waited for; after that come its own steps, from 3.
  assert.deepEqual(pasos(otra.dicho), [4, 3, 4, 5, 6, 7]);
});
