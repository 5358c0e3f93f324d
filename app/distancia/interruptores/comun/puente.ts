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

export const interruptores = {
  cambiarCopia:
    pide<(prender: boolean) => { ok: true; copia: boolean } | { error: string }>('cuenta:copia'),
  /** La que se picó; al apagarla, su copia se borra de la nube. `siguen`: las demás compus que la mandan. */
  mandarCopia:
    pideDe<(manda: boolean) => { ok: true; manda: boolean; siguen: string[] } | { error: string }>(
      'vistas:mandar',
    ),
  vistasMias: pide<() => MiAuditoria[]>('vistas:mias'),
};
