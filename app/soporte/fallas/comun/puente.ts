// Lo que la página pide de las fallas que la aplicación contó sola.
import { avisa, pide } from '../../../cimientos/puente/comun/tabla.ts';
import type { FailureCard, FallaMandada } from './registros.ts';

export const fallas = {
  /** La más nueva que la persona no ha visto. */
  fallaActualizacion: pide<() => FailureCard | null>('actualizar:falla'),
  fallaMandada: pide<(clave: string) => FallaMandada | null>('actualizar:falla-mandada'),
  fallaVista: pide<(clave: string) => boolean>('actualizar:falla-vista'),
  alFallaActualizacion: avisa<FailureCard>('actualizar:falla'),
  /** Un renglón en el chat: el asistente halló una falla de la aplicación. */
  alFallaMandada: avisa<{ texto: string; pendiente: boolean }>('chat:falla-mandada'),
};
