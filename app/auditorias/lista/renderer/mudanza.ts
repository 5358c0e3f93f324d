// Una auditoría que cambió de lugar no se abre hasta que se escogen otra vez sus carpetas.

import type { AuditoriaAbierta } from '../../../cimientos/nucleo/comun/registros.ts';
import { carpetaDe } from '../../../cimientos/puente/comun/trabajo.ts';
import { abrirAltaCon } from './alta/iniciar.ts';

/** Abre el alta para escogerlas; contesta si hacía falta. */
export function mudar({ trabajo, mudanza }: AuditoriaAbierta): boolean {
  if (!mudanza) return false;
  const { empresa, ejercicio, faltan, carpetas } = mudanza;
  abrirAltaCon(
    { empresa, ejercicio, ...carpetas, fija: { trabajo: carpetaDe(trabajo), empresa, faltan } },
    { seMudo: true },
  );
  return true;
}
