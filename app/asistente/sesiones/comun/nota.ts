// Lo que va bajo la burbuja de un mensaje: quién lo pidió, si no lo escribió la persona, y de qué año es, si la
// auditoría trabaja en varios.

export const notaDe = (
  dice: string | null | undefined,
  ejercicio: string | null | undefined,
): string | undefined =>
  [dice, ejercicio && `Ejercicio ${ejercicio}`].filter(Boolean).join(' · ') || undefined;
