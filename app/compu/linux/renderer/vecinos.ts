// Lo que la preparación de Linux toma de otras pantallas. Lo que nadie puso no existe todavía, y no sale:
//
//   ponerVecinosDeLinux({ mandarDiagnostico });

export interface VecinosDeLinux {
  /** Abre la hoja con que se manda el diagnóstico de lo que falló. */
  mandarDiagnostico(falla: string): unknown;
}

export const vecinosDeLinux: Readonly<Partial<VecinosDeLinux>> = {};

export function ponerVecinosDeLinux(nuevos: Partial<VecinosDeLinux>): void {
  Object.assign(vecinosDeLinux, nuevos);
}
