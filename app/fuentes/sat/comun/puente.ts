// Lo que la página pide para bajar del SAT lo de la auditoría abierta.
import { avisa, pide } from '../../../cimientos/puente/comun/tabla.ts';
import type { Fin, Paso, SatState } from './registros.ts';

export const sat = {
  satEstado: pide<() => SatState | null>('sat:estado', { callada: true }),
  satElegir: pide<(cual: 'cer' | 'key') => { nombre: string } | null>('sat:elegir'),
  satBajar:
    pide<
      (pedido: {
        trabajo: string;
        contrasena: string;
        xml: boolean;
      }) => { ok: true; corriendo: true } | { ok: false; error: string }
    >('sat:bajar'),
  satDetener: pide<() => { ok: boolean }>('sat:detener'),
  satComparar: pide<() => SatState | null>('sat:comparar'),
  satLista69b: pide<() => SatState | null>('sat:lista69b'),
  alSatAvance: avisa<Paso>('sat:avance'),
  alSatFin: avisa<SatState & { fin: Fin }>('sat:fin'),
};
