// Lo que viene de fuera (un archivo, un programa, la página) se toma sólo si tiene la forma que se espera.

export const esRegistro = (valor: unknown): valor is Record<string, unknown> =>
  typeof valor === 'object' && valor !== null && !Array.isArray(valor);

/** Los textos de una lista; vacía si no es una lista. */
export const textos = (valor: unknown): string[] =>
  Array.isArray(valor) ? valor.filter(uno => typeof uno === 'string') : [];

/** Los registros de una lista; vacía si no es una lista. */
export const registros = (valor: unknown): Record<string, unknown>[] =>
  Array.isArray(valor) ? valor.filter(esRegistro) : [];
