// Lo que se escribió y no se ha mandado: sigue ahí aunque la página se cierre sola. Si el celular la quita, regresa lo que
// guardó `alEscribir`.
const escritos = new Map<string, string[]>();

/** Recuerda lo que se escriba en esos campos, y pone lo que ya tenían. */
export function recordar(
  clave: string,
  campos: readonly (HTMLInputElement | HTMLTextAreaElement)[],
  alEscribir: (valores: readonly string[]) => unknown = () => {},
): void {
  const antes = escritos.get(clave);
  for (const [i, campo] of campos.entries()) {
    campo.value = antes?.[i] ?? '';
    campo.oninput = () => {
      const valores = campos.map(({ value }) => value);
      escritos.set(clave, valores);
      alEscribir(valores);
    };
  }
}

/** Lo que se escribió antes de que la página se cerrara, si aquí no hay algo más nuevo. */
export function retomar(clave: string, valores: readonly string[]): void {
  if (!escritos.has(clave)) escritos.set(clave, [...valores]);
}

export const hayEscrito = (clave: string): boolean =>
  escritos.get(clave)?.some(uno => uno.trim()) ?? false;
export const olvidarBorrador = (clave: string): void => void escritos.delete(clave);
export const olvidarBorradores = (): void => escritos.clear();
