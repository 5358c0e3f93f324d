import type { ConUnClic } from '../../../asistente/sesiones/comun/tarjeta.ts';
import { pide, type Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import type { Apertura } from '../../../cimientos/rutas/comun/registros.ts';

export interface Contestacion {
  /** De cuál auditoría es la pregunta. */
  trabajo: Trabajo;
  id: string;
  eleccion: string;
  texto: string;
  quien: string;
  /** Distinta en cada clic: si no se supo qué pasó, se vuelve a pedir con la misma. */
  vez: string;
  /** La huella de lo que decía al picarla, si con ella se anota algo. */
  leyo?: string | null | undefined;
}

/** `mensaje` es lo que recibe el asistente (vacío, nada) y `visible`, cómo se lee en el chat. */
export type Contestada = { ok: true; mensaje: string; visible: string } | { error: string };

export const tarjetas = {
  contestarPregunta: pide<(d: Contestacion) => Contestada>('pregunta:contestar'),
  decirConUnClic:
    pide<
      (d: { trabajo: Trabajo; cual: ConUnClic; quien: string }) => { ok: true } | { error: string }
    >('pregunta:clic'),
  /** Pide quitar de la ficha lo que entró: el asistente lo revisa antes. */
  quitarDeLaFicha:
    pide<
      (d: { trabajo: Trabajo; id: string; quien: string; razon: string; vez: string }) => Contestada
    >('pregunta:quitar'),
  /** `leyo`: la dirección que la persona leyó antes de abrirla. */
  abrirFuentePregunta:
    pide<(d: { trabajo: Trabajo; id: string; leyo?: string | undefined }) => Apertura>(
      'pregunta:fuente',
    ),
};
