// Cuántas auditorías pueden seguir trabajando por detrás, y qué procesos dejó una aplicación que se
// cerró de golpe.

const GB = 2 ** 30;

/** Cada una es una sesión de Claude Code con sus servidores y sus agentes. */
export const detrasMaximo = (memoria: number): number =>
  memoria < 12 * GB ? 1 : memoria < 24 * GB ? 2 : 3;

export interface Viva {
  trabajo: string;
  pid: number;
}

export interface Sondas {
  vivo(pid: number): boolean;
  /** La línea de comandos de ese proceso, o vacío. */
  comando(pid: number): string | Promise<string>;
}

/** De las anotadas, las que siguen corriendo y de verdad son sesiones: el número pudo cambiar de dueño. */
export async function huerfanas<T extends { pid?: unknown }>(
  anotadas: readonly T[],
  { vivo, comando }: Sondas,
): Promise<T[]> {
  const quedan: T[] = [];
  for (const anotada of anotadas) {
    const { pid } = anotada;
    if (typeof pid !== 'number' || !Number.isInteger(pid) || pid <= 1 || !vivo(pid)) continue;
    const linea = await comando(pid);
    if (/claude/i.test(linea) && linea.includes('stream-json')) quedan.push(anotada);
  }
  return quedan;
}
