// Lo que se contesta de una copia.
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';

/** Lo que dijo el programa de una copia que acabó. */
export interface Copiado {
  /** Los que la copia tiene ya; del legajo, sus papeles. */
  archivos: number;
  /** Los que no se pueden copiar mientras sigan así, con su razón. */
  no_van?: { archivo: string; por: string }[];
}

export interface ComoAcabo {
  ok: boolean;
  resultado: Copiado | null;
  error: string | null;
  /** Esta compu no deja leer la carpeta. */
  sinPermiso: boolean;
  /** Otra copia de la misma carpeta está en marcha. */
  ocupada: boolean;
  /** La carpeta no está donde se eligió. */
  yaNoEsta?: boolean;
}

/** Las carpetas de una auditoría que se están preparando. */
export interface PorPreparar {
  trabajo: Trabajo;
  cliente: string | null;
  equipo: string | null;
  legajo: string | null;
}

export interface PorRetomar extends PorPreparar {
  /** No se cortó: sólo se cerró la ventana. */
  sigue?: true;
}

/** Una carpeta que la Mac no deja leer. */
export interface SinPermiso {
  rol: 'cliente' | 'equipo' | 'legajo';
  ruta: string;
}

export type Reelegida =
  | { cancelado: true }
  | { error: string }
  | {
      ok: true;
      /** Era la misma. */
      misma: boolean;
      cambio: boolean;
      /** Ya se puede leer. */
      puede: boolean;
      ruta: string;
    };
