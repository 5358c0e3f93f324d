// Una auditoría que cambió de lugar no se abre hasta que se escogen otra vez sus carpetas.

import { ponerVecinosDelChat } from '../../../asistente/chat/renderer/vecinos.ts';
import type { AuditoriaAbierta } from '../../../cimientos/nucleo/comun/registros.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { abrirAltaCon } from './alta/iniciar.ts';
import { ponerVecinosDelAlta } from './alta/vecinos.ts';

/** Abre el alta para escogerlas; contesta si hacía falta. */
export function mudar({ trabajo, mudanza }: AuditoriaAbierta): boolean {
  if (!mudanza) return false;
  const { empresa, ejercicio, carpetas } = mudanza;
  abrirAltaCon({ empresa, ejercicio, ...carpetas, fija: { trabajo, empresa } }, { seMudo: true });
  return true;
}

export function iniciarMudanza(): void {
  ponerVecinosDelChat({ seMudo: mudar });
  // Se queda en la lista: se puede volver a ella otro día.
  ponerVecinosDelAlta({ alSalirMudando: () => varemo.soltarAuditoria() });
}
