// Entrar y salir de Claude Code. La persona entra en la página de Anthropic; aquí sólo se abre esa
// página y, si da un código, se le pasa a Claude Code el que ella pegue. Nunca se guarda.
import type { ChildProcess } from 'node:child_process';
import { terminar } from '../../../../cimientos/programas/principal/lanzar.ts';
import { porRenglones } from '../../../../cimientos/programas/principal/renglones.ts';
import { correr, instalado, linuxSabido, rutaClaude } from './claude.ts';
import { type Equipo, lanzarEn } from './equipo.ts';

// Lo que se espera a la página que regresa sola, antes de abrir la que da el código.
const ESPERA = 5000;
const MARCA = 'varemo-navegador';

/**
 * Dentro de Linux no hay navegador que abrir: Claude Code recibe uno de mentira que dice aquí qué
 * dirección quería. Un solo renglón y sin diagonales invertidas, para que cruce entero.
 */
export const ENTRAR_WSL = [
  'd=$(mktemp -d) || exit 1',
  `trap 'kill $s $c 2>/dev/null; rm -rf "$d"' EXIT`,
  "trap 'exit 1' HUP INT TERM",
  ': > "$d/abrir"',
  `{ echo '#!/bin/sh'; echo 'echo "${MARCA} $1" >> "$(dirname "$0")/abrir"'; } > "$d/navegador"`,
  'chmod 700 "$d/navegador"',
  'tail -n +1 -f "$d/abrir" & s=$!',
  'exec 3<&0',
  'BROWSER="$d/navegador" "$@" <&3 & c=$!',
  'wait $c',
  'exit $?',
].join('; ');

// Se la escribe con adornos de terminal: la dirección acaba donde empiezan.
const DIRECCION = String.raw`https://[^\s\x00-\x1f\x7f]+`;
const REGRESA = new RegExp(`${MARCA} (${DIRECCION})`);
const PAGINA = new RegExp(DIRECCION);

interface Entrando {
  proc: ChildProcess;
  /** La página que da el código, cuando ya se sabe. */
  pagina: string | null;
}

export interface AlEntrar {
  abrir?: ((direccion: string) => void) | undefined;
  avisar?: ((que: 'incompleto') => void) | undefined;
  espera?: number;
}

let entrando: Entrando | null = null;

const sinBlancos = (texto: unknown) => String(texto ?? '').replace(/\s+/g, '');

/** El código trae dos partes unidas por un solo "#". */
export const codigoCompleto = (texto: unknown): boolean => /^[^#]+#[^#]+$/.test(sinBlancos(texto));

/** Sigue a un proceso que está entrando; contesta si la persona entró. */
export function entrarConCodigo(
  proc: ChildProcess,
  { abrir, avisar, espera = ESPERA }: AlEntrar = {},
): Promise<boolean> {
  const este: Entrando = { proc, pagina: null };
  entrando = este;
  let reloj: NodeJS.Timeout | undefined;
  let abierta = false;
  const abrirUna = (direccion: string) => {
    clearTimeout(reloj);
    if (!abierta) abrir?.(direccion);
    abierta = true;
  };
  const revisarCodigo = (renglon: string) => {
    if (/invalid code/i.test(renglon)) avisar?.('incompleto');
  };
  if (proc.stdout)
    porRenglones(proc.stdout, renglon => {
      revisarCodigo(renglon);
      const regresa = renglon.match(REGRESA)?.[1];
      const pagina = renglon.match(PAGINA)?.[0];
      if (regresa) abrirUna(regresa);
      else if (pagina && !este.pagina) {
        este.pagina = pagina;
        if (!abierta) reloj = setTimeout(() => abrirUna(pagina), espera);
      }
    });
  if (proc.stderr) porRenglones(proc.stderr, revisarCodigo);
  return new Promise(contestar => {
    const acabar = (entro: boolean) => {
      clearTimeout(reloj);
      if (entrando === este) entrando = null;
      contestar(entro);
    };
    proc.on('error', () => acabar(false)).on('exit', codigo => acabar(codigo === 0));
  });
}

export async function iniciarSesion(
  equipo: Equipo,
  entorno: NodeJS.ProcessEnv,
  al: AlEntrar = {},
): Promise<boolean> {
  await linuxSabido(equipo);
  const ruta = rutaClaude(equipo);
  if (!ruta) return false;
  try {
    // Quien cerró la página y vuelve a entrar empieza de nuevo: no se quedan dos esperando.
    cancelarEntrar();
    const args = ['-c', ENTRAR_WSL, 'sh', ruta, 'auth', 'login'];
    if (equipo.linux.activo())
      return await entrarConCodigo(lanzarEn(equipo, '/bin/sh', args, { entorno }), al);
    // Aquí el navegador lo abre él; su entrada queda abierta por si la página no puede regresar.
    const proc = lanzarEn(equipo, ruta, ['auth', 'login'], { entorno });
    return await entrarConCodigo(proc, { ...al, abrir: undefined });
  } catch {
    return false;
  }
}

/** Le pasa el código a quien lo espera; false si no hay código o nadie lo espera. */
export function pegarCodigo(texto: unknown): boolean {
  const codigo = sinBlancos(texto);
  const proc = entrando?.proc;
  if (!codigo || !proc?.stdin?.writable || proc.exitCode !== null || proc.signalCode !== null)
    return false;
  proc.stdin.write(`${codigo}\n`);
  return true;
}

export const paginaCodigo = (): string | null => entrando?.pagina ?? null;

export function cancelarEntrar(): void {
  const proc = entrando?.proc;
  entrando = null;
  if (proc) terminar(proc);
}

/**
 * Sale de la cuenta de la aplicación. Sin su propia carpeta de configuración, la cuenta sería la de
 * la terminal de la persona: esa no se toca.
 */
export async function salir(equipo: Equipo, entorno: NodeJS.ProcessEnv): Promise<boolean> {
  if (!entorno.CLAUDE_CONFIG_DIR) return false;
  await linuxSabido(equipo);
  const ruta = rutaClaude(equipo);
  if (!ruta || !(await instalado(equipo, ruta, entorno))) return false;
  return (await correr(equipo, ruta, ['auth', 'logout'], entorno)).codigo === 0;
}
