// Lo que el panel sabe de otras preparaciones de esta compu, para decir cuánto puede tardar ésta.
export interface MedidaDePreparacion {
  tardo_min: number;
  /** Lo que pesaba el legajo del año anterior. */
  legajo_mb: number | null;
}

export interface DeLaPreparacion {
  prepMedidas: readonly MedidaDePreparacion[];
  /** Lo que pesa el de ésta. */
  prepLegajoMb: number | null;
}
