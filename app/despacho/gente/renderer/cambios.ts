// La gente, quién lleva cada auditoría y los equipos hablan de lo mismo: lo que se cambia en una parte de la cuenta se
// lee otra vez en las demás.
//
//   alCambiarLaGente(parte, pintar);   // al armarla
//   cambioLaGente();                   // al guardar
const partes = new Map<HTMLElement, () => unknown>();

export const alCambiarLaGente = (parte: HTMLElement, pintar: () => unknown): void =>
  void partes.set(parte, pintar);

/** `menos` es la parte que ya lo sabe. */
export function cambioLaGente(menos?: HTMLElement): void {
  // La hoja se arma otra vez cada que se abre.
  for (const [parte, pintar] of partes)
    if (!parte.isConnected) partes.delete(parte);
    else if (parte !== menos) void pintar();
}
