// Lo que el panel lleva de la auditoría de ejemplo.
import { PREGUNTAS, TEXTOS } from './textos.ts';

export const LETRERO = { ...TEXTOS, preguntas: PREGUNTAS };

export interface DelEjemplo {
  /** Su letrero; null en cualquier otra auditoría. */
  ejemplo: typeof LETRERO | null;
}
