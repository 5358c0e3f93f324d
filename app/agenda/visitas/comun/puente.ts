// Lo que la página cambia de las visitas.
import { pide } from '../../../cimientos/puente/comun/tabla.ts';

export const visitas = {
  /** `quien` la abre. */
  abrirVisitaFinal:
    pide<(d: { quien: string }) => { ok: true; mensaje: string | null } | { error: string }>(
      'visitas:abrir',
    ),
};
