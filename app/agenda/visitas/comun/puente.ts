// Lo que la página cambia de las visitas.
import { pideDe } from '../../../cimientos/puente/comun/tabla.ts';

export const visitas = {
  /** `quien` la abre. */
  abrirVisitaFinal:
    pideDe<(d: { quien: string }) => { ok: true; mensaje: string | null } | { error: string }>(
      'visitas:abrir',
    ),
};
