// Lo que la página pide para mandar un diagnóstico.
import { avisa, pide } from '../../../cimientos/puente/comun/tabla.ts';
import type { DiagnosticoMandado, FolioDespues, Origen, VistaPrevia } from './registros.ts';

export const diagnostico = {
  verDiagnostico: pide<(origen: Origen, falla: string) => VistaPrevia>('diagnostico:ver'),
  /** Manda el último que se vio, y ningún otro. */
  mandarDiagnostico: pide<() => DiagnosticoMandado>('diagnostico:mandar'),
  alFolioDiagnostico: avisa<FolioDespues>('diagnostico:folio'),
};
