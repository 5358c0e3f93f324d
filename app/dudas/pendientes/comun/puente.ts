// Contestar un pendiente. La página dice además qué tuvo a la vista: si ya es otra cosa, no se anota nada.

import type { DeAlguien } from '../../../cimientos/panel/comun/pedidos.ts';
import { pide } from '../../../cimientos/puente/comun/tabla.ts';
import type { CheckedBasis } from '../../platicas/comun/propuestas.ts';
import type { Contestada } from './panel.ts';

/** De qué plática salió una respuesta y, si choca con un aviso, con qué entra. */
export interface Platicado {
  platica: string | null;
  aviso: string | null;
  tipo: string | null;
  fuente: string | null;
  fundamento: CheckedBasis | null;
  /** De quien insiste sin fundamento. */
  razon: string;
}

export interface RespuestaAPendiente extends DeAlguien, Partial<Platicado> {
  id: string;
  /** `asi` acepta lo que recomienda el asistente; `platicado` es lo que se concluyó al platicarlo con él. */
  eleccion: 'asi' | 'platicado';
  texto: string;
  /** Lo que recomendaba el asistente, como se leyó. */
  recomendacion: string;
  /** Lo demás que decía, como se leyó al aceptarlo. */
  leido?: { titulo: string; observado: string; pregunta: string };
  /** La fecha de la respuesta que ya tenía. */
  vista: string | null;
}

/** Lo que decide una persona de un documento que nadie usa. */
export interface DecisionDeApartado extends DeAlguien {
  /** El documento y su pendiente. */
  id: string;
  pendiente: string;
  usa: boolean;
  /** Lo que vio al abrirlo, si se usa. */
  razon: string;
}

export const pendientes = {
  resolverApartado:
    pide<(d: DecisionDeApartado) => { ok: true; respuesta: Contestada | null } | { error: string }>(
      'escondido:resolver',
    ),
  responderPendiente:
    pide<(d: RespuestaAPendiente) => { ok: true; respuesta: Contestada } | { error: string }>(
      'pendiente:responder',
    ),
};
