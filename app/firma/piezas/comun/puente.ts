// Lo que el socio que firma decide en la compu que lleva la auditoría.
import { pide, type Trabajo } from '../../../cimientos/puente/comun/tabla.ts';

export type ComoConcluye = 'asi' | 'aparta';
export type Salida = 'sustantivo' | 'salvedad' | 'no_aceptar';

interface Decide {
  trabajo: Trabajo;
  ejercicio: string;
  razon?: string;
  /** La huella de lo que leyó: si ya es otra cosa, no se anota. */
  vio: string | null;
}

export type Quedo =
  | { ok: true; mensaje: string /** Lo que le toca hacer con eso. */; paraElAsistente?: string }
  | { error: string };

export const delSocio = {
  marchaSocio: pide<(d: Decide & { como: ComoConcluye }) => Quedo>('marcha:socio'),
  /** `razon`, lo que concluye. */
  incorreccionesConcluir: pide<(d: Decide) => Quedo>('incorrecciones:concluir'),
  auditableDecidir: pide<(d: Decide & { salida: Salida }) => Quedo>('auditable:decidir'),
};
