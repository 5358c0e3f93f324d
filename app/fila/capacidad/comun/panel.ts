// Lo que el panel dice de la capacidad del equipo.
export interface DeLaCapacidad {
  /** La auditoría abierta no alcanza una de sus fechas. */
  capacidad: { texto: string } | null;
  /** Lo que dice el botón «Tu equipo». */
  capacidadBoton: string | null;
}
