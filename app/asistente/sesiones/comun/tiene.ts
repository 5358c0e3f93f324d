// Con qué cuenta una sesión, según lo que Claude Code dice al empezar cada turno.
import { registros } from '../../../cimientos/nucleo/comun/formas.ts';
import type { SessionEvent } from './eventos.ts';

const SERVIDORES = ['herramientas', 'papeles', 'registros', 'reglas'];

/**
 * Lo que debía traer y no trae, y lo que se metió sin que nadie lo pidiera. Algunas versiones buscan con
 * comandos en lugar de Glob y Grep.
 */
export function loQueFalta(init: SessionEvent): string[] {
  const tools: readonly unknown[] = Array.isArray(init.tools) ? init.tools : [];
  const faltan = ['Read', 'Glob', 'Grep'].filter(
    una => !tools.includes(una) && (una === 'Read' || !tools.includes('Bash')),
  );
  const servidores = registros(init.mcp_servers);
  const deVaremo = (nombre: unknown) => /\bvaremo\b/.test(String(nombre));
  const sirve = (cual: string) =>
    servidores.some(
      ({ name, status }) => deVaremo(name) && String(name).endsWith(cual) && status !== 'failed',
    );
  const ajenos = servidores.filter(({ name }) => !deVaremo(name));
  return [
    ...faltan,
    ...SERVIDORES.filter(cual => !sirve(cual)).map(cual => `el servidor ${cual}`),
    ...ajenos.map(({ name }) => `sobra el servidor ${name}`),
  ];
}
