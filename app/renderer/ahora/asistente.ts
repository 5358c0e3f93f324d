// Lo que el chat sabe del asistente, como lo cuenta «Ahora».
import type { DelAsistente } from '../../comun/ahora/renglones.ts';
import { agentes, aparte, chat } from '../chat/estado.ts';
import { nombreAparte, pasosAgente } from '../chat/turno/nombres.ts';
import { planVisto } from '../chat/turno/pasos.ts';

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
