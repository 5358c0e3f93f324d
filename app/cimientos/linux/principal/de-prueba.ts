// Una compu con Windows y Linux adentro para las pruebas: su `wsl.exe` corre los programas de ésta.
import { chmodSync, mkdirSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after } from 'node:test';
import { carpetaPasajera } from '../../nucleo/principal/archivos.ts';
import type { Sistema } from '../../nucleo/principal/sistema.ts';
import { crearLinux } from './crear.ts';
import type { Linux } from './tipos.ts';

const raiz = carpetaPasajera();
const abiertos: Linux[] = [];
after(() => {
  for (const linux of abiertos) linux.soltar();
});

// Hace de wsl.exe con los programas de esta compu; apunta cada orden y dice ser la cuenta `uid`.
const WSL = `#!/bin/sh
aqui=$(dirname "$0")
printf '%s\\n' "$*" >> "$aqui/ordenes"
while [ "$1" != --exec ]; do [ "$1" = --cd ] && cd "$2"; shift; done
shift
[ -f "$aqui/lento" ] && sleep 0.3
case "$1" in
  /usr/bin/id) cat "$aqui/uid" ;;
  /usr/bin/env) [ $# -gt 1 ] && exec "$@"; printf 'HOME=%s\\nUSER=ana\\n' "$aqui/casa" ;;
  *) exec "$@" ;;
esac`;

/**
 * Each call builds a System32 of its own, so the orders and accounts of one test don't mix with
 * another's. `uid` is who the fake Linux says it is, '0' being root, and `entorno` adds variables
 * such as VAREMO_WSL or WSLENV.
 */
export function compuConWindows(
  entorno: NodeJS.ProcessEnv = {},
  uid = '1000',
  anotar?: (texto: string) => void,
) {
  // The blanks in the name end up in the paths of wsl.exe, cmd.exe and the home folder, so a
  // missing quote shows.
  const SystemRoot = mkdtempSync(join(raiz, 'con blancos '));
  const system32 = join(SystemRoot, 'System32');
  const python = join(system32, 'casa/.local/share/varemo/python/bin/python3');
  mkdirSync(join(python, '..'), { recursive: true });
  const programa = (ruta: string, texto: string) => {
    writeFileSync(ruta, texto);
    chmodSync(ruta, 0o755);
  };
  // Prints the arguments, the current folder, VAREMO_NORMAS and WSLENV, each followed by |, which
  // reveals both how the arguments were split and what crossed.
  programa(python, '#!/bin/sh\nprintf "%s|" "$@" "$PWD" "$VAREMO_NORMAS" "$WSLENV"');
  programa(join(system32, 'wsl.exe'), WSL);
  programa(join(system32, 'cmd.exe'), '#!/bin/sh\nprintf "%s\\n" "$@" >> "$(dirname "$0")/cmd"');
  // Read again for each /usr/bin/id, so a test can change the account midway by rewriting this
  // file.
  writeFileSync(join(system32, 'uid'), uid);
  const sistema = {
    plataforma: 'win32',
    entorno: { SystemRoot, ...entorno },
  } as unknown as Sistema;
  const linux = crearLinux(sistema, anotar);
  abiertos.push(linux);
  const leer = (nombre: string) => readFileSync(join(system32, nombre), 'utf8');
  return { sistema, linux, system32, casa: join(system32, 'casa'), leer };
}
