// Lo que la página pide para bajar del SAT lo de una auditoría.
import { avisa, pide, pideDe, type Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import type { Empresa, Fin, Paso, SatState } from './registros.ts';

/**
 * satBajar's successful answer says that the run is under way, not that it ended. Its steps are
 * typed in alSatAvance and its outcome in alSatFin, which carries the whole SatState with fin
 * present. Several calls answer either a new state or an object with error, so the caller must
 * tell them apart before using it.
 */
export const sat = {
  satEstado: pideDe<() => SatState | null>('sat:estado', { callada: true }),
  satElegir:
    pideDe<
      (cual: 'cer' | 'key') => { nombre: string; empresa?: Empresa | null; error?: string } | null
    >('sat:elegir'),
  satBajar:
    pide<
      (pedido: {
        /**
         * Part of the request itself, next to the password.
         */
        trabajo: Trabajo;
        contrasena: string;
        xml: boolean;
        /** El RFC de la empresa que la persona confirmó. */
        rfc?: string | undefined;
      }) => { ok: true; corriendo: true } | { ok: false; error: string }
    >('sat:bajar'),
  satDetener: pideDe<() => { ok: boolean }>('sat:detener'),
  satApartar:
    pideDe<() => { estado: SatState; pendientes: number; papeles: string[] } | { error: string }>(
      'sat:apartar',
    ),
  satComparar: pideDe<() => SatState | { error: string } | null>('sat:comparar'),
  satLista69b: pideDe<() => SatState | { error: string } | null>('sat:lista69b'),
  alSatAvance: avisa<Paso>('sat:avance'),
  alSatFin: avisa<SatState & { fin: Fin }>('sat:fin'),
};
