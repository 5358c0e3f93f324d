// Pegar lo que contestaron, y confirmar o descartar lo que marcó el asistente.

import type { Anotado, DeAlguien, EnEsta } from '../../../cimientos/panel/comun/pedidos.ts';
import { pide } from '../../../cimientos/puente/comun/tabla.ts';
import type { WeeklyMail } from '../../cliente/comun/ver.ts';
import type { ConfirmOutcome, De } from './registros.ts';

export const respuestas = {
  respuestasPegar:
    pide<
      (d: DeAlguien & { de: De; texto: string }) => { ok: true; id: string } | { error: string }
    >('respuestas:pegar'),
  /** Contesta también el correo del cliente como queda. */
  respuestasConfirmar:
    pide<
      (
        d: DeAlguien & { id: string; vio?: string | undefined },
      ) => ({ ok: true; correo?: WeeklyMail | null } & ConfirmOutcome) | { error: string }
    >('respuestas:confirmar'),
  /** El asistente la empieza a leer: se mide lo que gasta. */
  respuestasLeyendo: pide<(d: EnEsta) => void>('respuestas:leyendo'),
  respuestasDescartar: pide<(d: DeAlguien & { id: string }) => Anotado>('respuestas:descartar'),
};
