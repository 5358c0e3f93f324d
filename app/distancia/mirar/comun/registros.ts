// El panel de una copia: el mismo registro que el de una auditoría de esta compu, y lo que sólo tiene una copia.
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import type { SoloVer } from '../../../cimientos/panel/comun/copia.ts';
import type { VisorRecord } from '../../../cimientos/panel/comun/registro.ts';

export type {
  CompuDeCopia,
  EntregaDeCopia,
  NotaDeCopia,
  SoloVer,
} from '../../../cimientos/panel/comun/copia.ts';

/** En qué compu está un papel, cuando varias llevan la auditoría. */
export interface EnCompu {
  compu: string;
  quien: string;
  /** No es la de la copia abierta. */
  otra: boolean;
}

export interface PapelDeCopia extends Papel {
  enCompu?: EnCompu;
}

export type TomaDeCopia = {
  id: string;
  titulo: string;
  fecha: string | null;
  /** La compu que la tiene, cuando varias llevan la auditoría. */
  en?: string;
} & (
  | { tipo: 'arqueo'; contado: boolean }
  | { tipo: 'inventario'; total: number; contados: number }
);

/** `trabajo` es la carpeta de la copia: ninguna petición sobre una auditoría de esta compu la acepta. */
export interface RegistroDeCopia extends VisorRecord {
  soloVer: SoloVer;
  /** La forma con que cada papel aprobado está en el legajo, por «rubro|papel». */
  formas: Record<string, string>;
  toma: TomaDeCopia[] | null;
}
