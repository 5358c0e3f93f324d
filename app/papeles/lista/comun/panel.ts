// Lo que el panel sabe del programa de trabajo en Excel.
export interface EstadoDelPrograma {
  /** `abierto`: alguien lo tiene en Excel y lo que falta anotar espera. */
  estado: string;
  por_anotar?: number;
}

export interface DeLosPapeles {
  programa: EstadoDelPrograma | null;
  /** La auditoría tiene su libro. */
  programaLibro: boolean | null;
  /** Sus papeles aprobados se copian al legajo del equipo. */
  legajo: boolean | null;
}
