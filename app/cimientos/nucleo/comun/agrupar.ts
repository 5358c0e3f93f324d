/** Los que comparten clave, juntos, en el orden en que aparece cada una. */
export function agrupar<T>(cosas: readonly T[], claveDe: (cosa: T) => string): Map<string, T[]> {
  const grupos = new Map<string, T[]>();
  for (const cosa of cosas) {
    const clave = claveDe(cosa);
    const suyo = grupos.get(clave);
    if (suyo) suyo.push(cosa);
    else grupos.set(clave, [cosa]);
  }
  return grupos;
}
