// Lo que el panel sabe de los papeles, además de su avance.
import type { LoQueParece } from '../../../cimientos/panel/comun/avance.ts';

/** El programa de trabajo en Excel. */
export interface EstadoDelPrograma {
  /** `abierto`: alguien lo tiene en Excel y lo que falta anotar espera. `no_abre`: está dañado o tiene contraseña. */
  estado: string;
  por_anotar?: number;
}

export interface DeLosPapeles {
  /** Lo que parece que ya llegó aquí y espera un papel que lleva otra compu, por su rubro y su nombre. */
  pareceDeOtras: Record<string, LoQueParece> | null;
  programa: EstadoDelPrograma | null;
  /** La auditoría tiene su libro. */
  programaLibro: boolean | null;
  /** Sus papeles aprobados se copian al legajo del equipo. */
  legajo: boolean | null;
}
