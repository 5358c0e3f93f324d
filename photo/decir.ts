// Los renglones de la corrida: qué se revisó y cómo salió. Van a la terminal o a quien reparte las escenas.
import type { Ventana } from '../escritorio/tipos.ts';

export function decir(renglon: string): void {
  if (process.send) process.send({ renglon });
  else console.log(renglon);
}

export type Dice = (paso: unknown, texto: string) => void;

export const renglon = (etiqueta: string, paso: unknown, texto: string): string =>
  `[${etiqueta}] ${paso ? 'OK   ' : 'FALLA'} ${texto}`;

/** Quien dice los renglones de una revisión. */
export const crearDice =
  (etiqueta: string): Dice =>
  (paso, texto) =>
    decir(renglon(etiqueta, paso, texto));

/** Lo que falló, en un renglón: una falla de la página trae también por dónde pasó. */
export const mensajeDe = (error: unknown): string =>
  (error instanceof Error ? error.message : String(error)).split('\n')[0]!;

/** Corre un paso; si se corta, lo dice y la corrida sigue. */
export async function conGuarda(
  dice: Dice,
  paso: () => Promise<unknown>,
  que = 'se cortó',
): Promise<void> {
  try {
    await paso();
  } catch (error) {
    dice(false, `${que}: ${mensajeDe(error)}`);
  }
}

/** Lo que la página escriba como error en su consola se dice, una vez. */
export function decirConsola(ventana: Pick<Ventana, 'alErrorDeConsola'>): void {
  const dichos = new Set<string>();
  ventana.alErrorDeConsola((mensaje, donde) => {
    const texto = `[consola] ${mensaje.replace(/\s+/g, ' ').slice(0, 300)} (${donde})`;
    if (!dichos.has(texto)) decir(texto);
    dichos.add(texto);
  });
}
