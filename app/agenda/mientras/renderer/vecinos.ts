// Lo que «Mientras no estabas» les pide a otros temas de la página.
import { vecindad } from '../../../cimientos/piezas/renderer/vecindad.ts';

interface Vecinos {
  /** Enseña lo que se mandó por una falla que halló el asistente. */
  verFalla(clave: string): unknown;
}

export const { vecinos, poner: ponerVecinosDeMientras } = vecindad<Vecinos>();
