// Lo que la página pide para mandar un diagnóstico.
import { avisa, pide } from '../../../cimientos/puente/comun/tabla.ts';
import type { DiagnosticoMandado, FolioDespues, Origen, VistaPrevia } from './registros.ts';

export const diagnostico = {
  verDiagnostico: pide<(origen: Origen, falla: string) => VistaPrevia>('diagnostico:ver'),
  /** Manda el último que se vio, y ningún otro. */
  mandarDiagnostico: pide<() => DiagnosticoMandado>('diagnostico:mandar'),
  /** Quien lo mandó cerró la hoja antes de saber cómo quedó: se le dice con una notificación. */
  avisarDiagnostico: pide<() => boolean>('diagnostico:avisar'),
  alFolioDiagnostico: avisa<FolioDespues>('diagnostico:folio'),
};
