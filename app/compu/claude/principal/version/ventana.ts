// La ventana donde la persona ve a Claude Code ponerse al día: la orden ya va corriendo y nadie escribe nada.
import type { QueHacer } from '../../comun/version/tarjeta.ts';

interface Dicho {
  empieza: Record<QueHacer, string>;
  listo: string;
  noSePudo: string;
}

const MAC: Dicho = {
  empieza: {
    actualizar: 'Varemo pone al día Claude Code. Sólo mira esta ventana: tarda un minuto.',
    volver:
      'Varemo regresa Claude Code a la versión que probamos. Sólo mira esta ventana: tarda un minuto.',
  },
  listo: 'Listo: ya puedes cerrar esta ventana. Varemo lo revisa solo.',
  noSePudo:
    'No se pudo: arriba dice por qué. Si no sabes qué hacer, repórtalo en “Comentarios” de Varemo. Ya puedes cerrar esta ventana.',
};
const WINDOWS: Dicho = {
  empieza: {
    actualizar:
      'Varemo pone al día Claude Code. Sólo mira esta ventana: tarda un minuto y se cierra sola al terminar.',
    volver:
      'Varemo regresa Claude Code a la versión que probamos. Sólo mira esta ventana: tarda un minuto y se cierra sola al terminar.',
  },
  listo: 'Listo. Esta ventana se cierra sola; Varemo lo revisa solo.',
  noSePudo:
    'No se pudo: arriba dice por qué. Si no sabes qué hacer, repórtalo en “Comentarios” de Varemo.',
};
const CIERRA = 'Oprime Enter para cerrar esta ventana.';
const SEGUNDOS_LISTO = 3;

const paraBash = (texto: string) => `'${texto.replaceAll("'", "'\\''")}'`;

/** PowerShell también cierra un texto con las comillas simples de imprenta. */
export const paraPowerShell = (texto: string) => `'${texto.replace(/['‘’‚‛]/g, '$&$&')}'`;

/** El archivo que abre la Terminal de la Mac; se borra al empezar, así que nada queda si lo cierran. */
function guionDeMac(que: QueHacer, orden: string): string {
  const corre = orden.startsWith('brew ')
    ? `PATH="/opt/homebrew/bin:/usr/local/bin:$PATH" ${orden}`
    : orden;
  return `${[
    '#!/bin/bash',
    '# Lo abrió Varemo para poner al día Claude Code; al empezar se borra solo.',
    'rm -f "$0"',
    'clear',
    `printf '%s\\n\\n' ${paraBash(MAC.empieza[que])}`,
    `printf '%s\\n' ${paraBash(`$ ${orden}`)}`,
    corre,
    'quedo=$?',
    'echo',
    `if [ "$quedo" -eq 0 ]; then echo ${paraBash(MAC.listo)}; else echo ${paraBash(MAC.noSePudo)}; fi`,
    'exit "$quedo"',
  ].join('\n')}\n`;
}

const guionDeWindows = (que: QueHacer, orden: string): string =>
  [
    `$Host.UI.RawUI.WindowTitle = ${paraPowerShell('Varemo: Claude Code')}`,
    `Write-Host ${paraPowerShell(WINDOWS.empieza[que])}`,
    "Write-Host ''",
    `Write-Host ${paraPowerShell(`> ${orden}`)}`,
    orden,
    '$quedo = $LASTEXITCODE',
    "Write-Host ''",
    `if ($quedo -eq 0) { Write-Host ${paraPowerShell(WINDOWS.listo)}; Start-Sleep -Seconds ${SEGUNDOS_LISTO}; exit 0 }`,
    `Write-Host ${paraPowerShell(WINDOWS.noSePudo)}`,
    "Write-Host ''",
    `Write-Host ${paraPowerShell(CIERRA)}`,
    '[void](Read-Host)',
    'exit 1',
  ].join('\r\n');

export const guionDe = (que: QueHacer, orden: string, windows: boolean): string =>
  (windows ? guionDeWindows : guionDeMac)(que, orden);
