// El aviso del panel: si los papeles de esta auditoría van a llevar ligas a sus fuentes.
import type { Pill } from '../../../cimientos/piezas/comun/pastilla.ts';

export type BotonDeLigas = 'entendido' | 'reelegir' | 'pasos' | 'cuenta' | 'compartir';

export interface LinksNotice {
  /** Por qué no; `listo`, que sí. La persona cierra éste, y otro le vuelve a salir. */
  clave: string;
  titulo: string;
  texto: string;
  nota: string | null;
  pastillas: readonly Pill[];
  /** El último es el principal. */
  botones: readonly { id: BotonDeLigas; texto: string }[];
}

export interface DeLasLigas {
  ligas: LinksNotice | null;
}
