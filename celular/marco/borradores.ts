// Lo que se escribió y no se ha mandado: sigue ahí aunque la página se cierre sola, y sólo mientras no se salga de ella.
const escritos = new Map<string, string[]>();

/** Recuerda lo que se escriba en esos campos, y pone lo que ya tenían. */
export function recordar(
  clave: string,
  campos: readonly (HTMLInputElement | HTMLTextAreaElement)[],
): void {
  const antes = escritos.get(clave);
  for (const [i, campo] of campos.entries()) {
    campo.value = antes?.[i] ?? '';
    campo.oninput = () =>
      escritos.set(
        clave,
        campos.map(({ value }) => value),
      );
  }
}

export const hayEscrito = (clave: string): boolean =>
  escritos.get(clave)?.some(uno => uno.trim()) ?? false;
export const olvidarBorrador = (clave: string): void => void escritos.delete(clave);
export const olvidarBorradores = (): void => escritos.clear();
