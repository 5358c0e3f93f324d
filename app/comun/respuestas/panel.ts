import type { AnswersView } from './registros.ts';

export interface DeLasRespuestas {
  respuestas: AnswersView | null;
}
