// Quién manda copia de sus auditorías a la nube: todo el despacho, y cada auditoría de esta compu.
import { pide, pideDe, type Trabajo } from '../../../cimientos/puente/comun/tabla.ts';

/** Una auditoría de esta compu. */
export interface MiAuditoria {
  trabajo: Trabajo;
  empresa: string;
  ejercicio: string;
  prueba: boolean;
  manda: boolean;
}

/** Cómo quedó la de una auditoría. */
export interface Quedo {
  manda: boolean;
  /** La del despacho está apagada: hasta que se prenda no sale. */
  espera: boolean;
  /** Las demás compus que la llevan y la mandan; null si no se pudo saber. */
  siguen: readonly string[] | null;
}

export const interruptores = {
  cambiarCopia:
    pide<(prender: boolean) => { ok: true; copia: boolean } | { error: string }>('cuenta:copia'),
  /** La que se picó; al apagarla, su copia se borra de la nube. */
  mandarCopia:
    pideDe<(manda: boolean) => ({ ok: true } & Quedo) | { error: string }>('vistas:mandar'),
  vistasMias: pide<() => MiAuditoria[]>('vistas:mias'),
};
