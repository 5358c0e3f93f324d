// La línea de comandos con que la aplicación abre a Claude Code.
import { comparar } from '../../app/cimientos/texto/comun/numeros.ts';

/** Las opciones que llevan varios valores, hasta la siguiente opción. */
const DE_LISTA = new Set(['--allowedTools', '--disallowedTools']);
/** Las que conoce, y desde qué versión. Con una que no, Claude Code no abre. */
const CONOCE: Readonly<Record<string, string>> = {
  ...Object.fromEntries(
    [
      '-p',
      '--version',
      '--verbose',
      '--include-partial-messages',
      '--no-session-persistence',
      '--input-format',
      '--output-format',
      '--plugin-dir',
      '--setting-sources',
      '--settings',
      '--allowedTools',
      '--disallowedTools',
      '--model',
      '--effort',
      '--session-id',
      '--resume',
      '--append-system-prompt-file',
    ].map(una => [una, '2.0.0']),
  ),
  '--forward-subagent-text': '2.1.211',
  '--permission-prompts': '2.1.259',
};
/** Las que no llevan ninguno. */
const SUELTAS = new Set([
  '--verbose',
  '--include-partial-messages',
  '--forward-subagent-text',
  '--no-session-persistence',
  '--version',
]);

export interface Argumentos {
  /** Lo que no es opción: el comando y lo suyo. */
  sueltos: string[];
  opciones: Map<string, string[]>;
}

/** «--opcion=valor» también vale, aunque el valor esté vacío. */
function partir(arg: string): [string, string | undefined] {
  const igual = arg.indexOf('=');
  return igual < 0 ? [arg, undefined] : [arg.slice(0, igual), arg.slice(igual + 1)];
}

/** La primera opción que esa versión no conoce; null si las conoce todas. */
export const desconocida = ({ opciones }: Argumentos, version: string): string | null =>
  [...opciones.keys()].find(una => comparar(version, CONOCE[una] ?? '9999.0.0') === -1) ?? null;

export function leerArgumentos(args: readonly string[]): Argumentos {
  const sueltos: string[] = [];
  const opciones = new Map<string, string[]>();
  for (let i = 0; i < args.length; i++) {
    const [arg, junto] = args[i]!.startsWith('--') ? partir(args[i]!) : [args[i]!, undefined];
    const valores: string[] = junto === undefined ? [] : [junto];
    const sigue = () => args[i + 1] !== undefined && !args[i + 1]!.startsWith('--');
    if (!arg.startsWith('-')) {
      sueltos.push(arg);
      continue;
    }
    if (junto !== undefined) {
      opciones.set(arg, valores);
      continue;
    }
    if (DE_LISTA.has(arg)) while (sigue()) valores.push(args[++i]!);
    else if (!SUELTAS.has(arg) && sigue()) valores.push(args[++i]!);
    opciones.set(arg, valores);
  }
  return { sueltos, opciones };
}
