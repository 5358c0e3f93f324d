// Lo que hace de un panel la copia de una auditoría. Lo mira quien pinta cualquier parte del panel.

import type { Papel as PapelDelDespacho } from '../../nube/comun/registros.ts';
import type { Trabajo } from '../../puente/comun/tabla.ts';
import type { LibrosQueFaltan } from '../../texto/comun/citas.ts';

export interface NotaDeCopia {
  ruta: string;
  /** La copia que la trae, si no es la abierta. */
  carpeta?: Trabajo;
  titulo: string;
  /** Se entregó con un papel; las demás son de la auditoría. */
  deUnPapel: boolean;
  /** Mapas, estado y guías: se pliegan. */
  paraElAsistente: boolean;
}

/** Un papel entregado: se lee aquí si es una nota, y si no se le pide a su compu. */
export interface EntregaDeCopia {
  id: string;
  archivo: string;
  rubro: string;
  papel: string;
  huella: string;
  nota: string | null;
  fuentes: unknown[];
  /** Su copia aprobada, en el OneDrive del despacho. */
  legajo?: string;
  /** Lo que alguien le cambió a mano y el asistente revisó, o revisa. Una versión de antes no lo dice. */
  leCambiaron: readonly string[];
  /** A cuál compu se le pide. */
  compu: string;
  /** La copia que lo trae: de ahí se leen sus notas. */
  carpeta: Trabajo;
}

export interface CompuDeCopia {
  compu: string;
  quien: string;
  enLinea: boolean;
  /** La copia que se está viendo. */
  actual: boolean;
  /** Se le quitó el acceso: ya no manda nada. */
  quitada?: true;
}

/** Lo que hace de un panel la copia de una auditoría: se mira, y lo que se decide se aplica en su compu. */
export interface SoloVer {
  /** Huellas. */
  empresa: string;
  compu: string;
  carpeta: string;
  /** Quién la lleva, en palabras: «la compu de Ana Ruiz». */
  quien: string;
  enLinea: boolean;
  sinRed: boolean;
  /** Es la de antes: la de hoy viene en camino. */
  viene?: true;
  /** Junta las copias de varias compus. */
  junta: boolean;
  /** Lo que dice su letrero. */
  texto: string;
  /** En la compu que la lleva, que es donde se comprueban sus citas; una versión de antes no lo dice. */
  librosQueFaltan?: LibrosQueFaltan;
  /** En la compu que la lleva la rutina no corre sola; una versión de antes no lo dice. */
  aMano?: true;
  notas: NotaDeCopia[];
  indice: EntregaDeCopia[];
  compus: CompuDeCopia[];
  /** Las que llevan otra del mismo cliente y el mismo año: lo que se decidió ahí no es de ésta. */
  aparte?: readonly string[];
  decide: boolean;
  /** Como qué decide aquí. */
  papel: PapelDelDespacho | null;
  /** Su compu entiende «Platicarlo» a distancia. */
  platica: boolean;
  platicaNota: string;
  /** Su compu entiende lo que decide el socio, y que se le pida un papel. */
  socio: boolean;
  socioNota: string;
  enLineaTexto: string;
  /** La compu que aplica lo que es de toda la auditoría, si no es la de esta copia. */
  deTodas?: Pick<SoloVer, 'quien' | 'enLinea' | 'enLineaTexto'>;
  apagada: string | null;
  /** A su compu se le quitó el acceso. */
  quitada?: true;
  /** Quien la firmaba, si ya no es socio del despacho. */
  firmaba?: string;
}
