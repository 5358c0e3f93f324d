// La línea de comandos con que la aplicación abre a Claude Code.

/** Las opciones que llevan varios valores, hasta la siguiente opción. */
const DE_LISTA = new Set(['--allowedTools']);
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

export function leerArgumentos(args: readonly string[]): Argumentos {
  const sueltos: string[] = [];
  const opciones = new Map<string, string[]>();
  for (let i = 0; i < args.length; i++) {
    const arg = args[i]!;
    const valores: string[] = [];
    const sigue = () => args[i + 1] !== undefined && !args[i + 1]!.startsWith('--');
    if (!arg.startsWith('-')) {
      sueltos.push(arg);
      continue;
    }
    if (DE_LISTA.has(arg)) while (sigue()) valores.push(args[++i]!);
    else if (!SUELTAS.has(arg) && sigue()) valores.push(args[++i]!);
    opciones.set(arg, valores);
  }
  return { sueltos, opciones };
}
