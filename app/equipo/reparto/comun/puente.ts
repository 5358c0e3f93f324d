// «Tu equipo», y los avisos que salen de él en el panel.
import { pide, pideDe, type Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import type { TeamBoard } from './registros.ts';

export interface PapelRepartido {
  rubro: string;
  papel: string;
  relacion: string | null;
  /** Sin persona, todavía no es de nadie. */
  persona: string | null;
  siglas: string | null;
}

export const reparto = {
  /** De la auditoría que se ve, o de ninguna. */
  tableroEquipo: pide<(d: { trabajo: Trabajo | null; soloEsta?: boolean }) => TeamBoard>(
    'equipo:tablero',
    {
      callada: true,
    },
  ),
  aprobarReparto:
    pide<
      (d: {
        trabajo: Trabajo | null;
        papeles: readonly PapelRepartido[];
        quien?: string;
        visto?: string;
      }) =>
        | { ok: true; asignados: number; visto?: string }
        // Con `otro`, alguien más lo aprobó mientras tanto.
        | { ok: false; error: string; otro?: true }
    >('equipo:aprobar'),
  /** El aviso para el equipo de una auditoría que empieza a trabajarse en varias compus; null si ya se mandó. */
  avisoAlEquipo: pideDe<(quien: string) => { texto: string } | null>('equipo:aviso'),
  avisoAlEquipoMandado: pideDe<() => boolean>('equipo:aviso-mandado'),
};
