// Lo que va bajo la burbuja de un mensaje: quién lo pidió, si no lo escribió la persona, y de qué año es, si la
// auditoría trabaja en varios.

const DEL_ANO = 'Ejercicio ';

/** La rutina del día: quien no estaba no cree que alguien más la pidió. */
export const POR_LA_RUTINA = 'Lo pidió Varemo solo, por la rutina del día';

export const notaDe = (
  dice: string | null | undefined,
  ejercicio: string | null | undefined,
): string | undefined =>
  [dice, ejercicio && DEL_ANO + ejercicio].filter(Boolean).join(' · ') || undefined;

/** Dice quién lo pidió, y no sólo de qué año es: la persona no lo escribió. */
export const diceQuien = (nota = ''): boolean => nota !== '' && !nota.startsWith(DEL_ANO);
