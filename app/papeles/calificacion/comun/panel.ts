// Lo que el panel sabe de las calificaciones.
export interface DeLaCalificacion {
  /** Las corridas que ya se pidió calificar: ninguna se pide sola dos veces. */
  calificarPedidas: readonly string[];
}
