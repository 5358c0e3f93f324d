// Lo que la preparación de Linux toma de otras pantallas.
import { vecindad } from '../../../cimientos/piezas/renderer/vecindad.ts';

export interface VecinosDeLinux {
  /** Vuelve a decidir por dónde se entra. */
  entrar(): unknown;
  /** Las del despacho, que sin Linux no llegan. */
  traerCopias(): unknown;
  /** Abre la hoja con que se manda el diagnóstico de lo que falló. */
  mandarDiagnostico(falla: string): unknown;
}

export const { vecinos: vecinosDeLinux, poner: ponerVecinosDeLinux } = vecindad<VecinosDeLinux>();
