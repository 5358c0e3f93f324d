// Lo que lo de las otras compus les pide a los temas de más arriba.
import { vecindad } from '../../../cimientos/piezas/renderer/vecindad.ts';
import type { PendienteEnPantalla } from '../comun/pantalla.ts';

export interface VecinosDelEquipo {
  /** La hoja de un pendiente de otra compu; `escribir`, ya con su caja para escribirle a su asistente. */
  abrirPendiente: (p: PendienteEnPantalla, como?: { escribir: boolean }) => void;
  /** De la auditoría que se ve a la copia de esa compu, en lo que ahí espera al socio que firma. */
  irADecidirEn: (compu: string) => unknown;
}

export const { vecinos, poner: ponerVecinosDelEquipo } = vecindad<VecinosDelEquipo>();
