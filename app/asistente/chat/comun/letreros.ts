// Lo que dice una caja vacía, según lo que quepa. Cada lista va del más largo al más corto.

export const LETRERO_CAJA = ['Escribe… (Enter envía)', 'Escribe…'] as const;
export const LETRERO_SOBRE = [
  'Escribe, o manda así para que te la explique',
  'Escribe, o manda así',
  'O manda así',
  'Escribe…',
] as const;
export const LETRERO_SIN_ACCESO = 'Vuelve a entrar con tu invitación para escribir';

/** El primero que cabe, o el más corto. */
export const elQueCabe = (
  letreros: readonly string[],
  ancho: number,
  medir: (letrero: string) => number,
): string => letreros.find(letrero => medir(letrero) <= ancho) ?? letreros.at(-1)!;
