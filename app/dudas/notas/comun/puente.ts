// Leer una nota dentro de la aplicación, seguir lo que cita y llevársela en Word.

import type { EnEsta, Guardado } from '../../../cimientos/panel/comun/pedidos.ts';
import { pide } from '../../../cimientos/puente/comun/tabla.ts';
import type { Apertura, TipoDeCita } from '../../../cimientos/rutas/comun/registros.ts';

export interface PedidoDeNota extends EnEsta {
  /** Lo que se quiere leer, como está escrito donde se nombra. */
  ruta?: string;
  /** O la nota de revisión del papel que hizo esa corrida. */
  corrida?: string;
  /** La nota que lo cita: sólo se sigue lo que ella dice. */
  desde?: string;
  /** La dirección que la persona leyó antes de abrirla. */
  leyo?: string | undefined;
}

/** Una nota llega para leerse; lo demás ya se abrió, y `abierto` dice qué era. */
export type LoQueSeAbrio = Apertura & { abierto?: TipoDeCita };

export const notas = {
  abrirNota: pide<(d: PedidoDeNota) => LoQueSeAbrio>('nota:abrir'),
  notaEnWord: pide<(d: EnEsta & { id: string; titulo: string }) => Guardado>('nota:word'),
};
