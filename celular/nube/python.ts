// Un registro escrito como lo escribe el plugin, con sus claves en orden: de esos bytes sale la huella con que la nube
// sabe qué se firmó.

/** Por letra y no por sus mitades: un nombre de archivo puede traer cualquiera. */
function porLetra(a: string, b: string): number {
  const [unas, otras] = [[...a], [...b]];
  for (let i = 0; i < Math.min(unas.length, otras.length); i++)
    if (unas[i] !== otras[i]) return unas[i]!.codePointAt(0)! - otras[i]!.codePointAt(0)!;
  return unas.length - otras.length;
}

export function ordenado(dicho: unknown): string {
  if (Array.isArray(dicho)) return `[${dicho.map(ordenado).join(', ')}]`;
  if (dicho === null || typeof dicho !== 'object') return JSON.stringify(dicho ?? null);
  const pares = Object.entries(dicho).filter(([, valor]) => valor !== undefined);
  pares.sort(([a], [b]) => porLetra(a, b));
  return `{${pares.map(([clave, valor]) => `${JSON.stringify(clave)}: ${ordenado(valor)}`).join(', ')}}`;
}
