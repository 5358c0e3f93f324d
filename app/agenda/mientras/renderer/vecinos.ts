// Lo que «Mientras no estabas» les pide a otros temas de la página.
import { vecindad } from '../../../cimientos/piezas/renderer/vecindad.ts';

interface Vecinos {
  /** Enseña lo que se mandó por una falla que halló el asistente. */
  verFalla(clave: string): unknown;
  /** En una copia, lo que la persona decidió y no quedó. */
  loQueNoQuedo(): { titulos: readonly string[]; boton: string; ver(): unknown } | null;
}

export const { vecinos, poner: ponerVecinosDeMientras } = vecindad<Vecinos>();
