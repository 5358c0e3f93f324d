// Lo que el chat sabe del asistente, como lo cuenta «Ahora».

import { agentes, aparte, chat } from '../../../asistente/chat/renderer/estado.ts';
import { nombreAparte, pasosAgente } from '../../../asistente/chat/renderer/turno/nombres.ts';
import { planVisto } from '../../../asistente/chat/renderer/turno/pasos.ts';
import type { DelAsistente } from '../comun/renglones.ts';

const SIGUE_EN_ELLO = 5 * 60_000;

export function delAsistente(ahora = Date.now()): DelAsistente {
  const { ultimoPaso } = agentes;
  return {
    ocupado: chat.ocupado,
    actividad: chat.actividad?.texto ?? null,
    plan: planVisto(),
    aparte: aparte.lista().map(uno => ({
      id: uno.id,
      nombre: nombreAparte(uno),
      desde: uno.desde,
      paso: (uno.uso && pasosAgente.get(uno.uso)?.texto) || null,
    })),
    detenidos: aparte
      .detenidos(ahora)
      .map(uno => ({ id: uno.id, nombre: nombreAparte(uno), t: uno.t })),
    ultimoPaso: ultimoPaso && ahora - ultimoPaso.t < SIGUE_EN_ELLO ? ultimoPaso : null,
    conAvisos: aparte.conAvisos,
  };
}
