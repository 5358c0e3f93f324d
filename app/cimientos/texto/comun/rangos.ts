// Varios números de lo mismo, en una frase: «P50 a P52, P55 y P59».

const numero = (id: string) => Number(/^\D(\d+)/.exec(id)?.[1] ?? 0);

export function rangoIds(ids: readonly string[]): string {
  const enOrden = [...new Set(ids.map(id => id.toUpperCase()))].sort(
    (a, b) => numero(a) - numero(b),
  );
  const seguidos: string[][] = [];
  for (const id of enOrden) {
    const ultimos = seguidos.at(-1);
    if (ultimos && numero(id) === numero(ultimos.at(-1)!) + 1) ultimos.push(id);
    else seguidos.push([id]);
  }
  const partes = seguidos.flatMap(uno => (uno.length > 2 ? `${uno[0]} a ${uno.at(-1)}` : uno));
  return partes.length < 2
    ? partes.join('')
    : `${partes.slice(0, -1).join(', ')} y ${partes.at(-1)}`;
}
