// Lo que repiten los bloques de la hoja del SAT.
import { con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import type { Mensaje } from './estado.ts';

/** El renglón de botones y el lugar donde se abren sus preguntas: `[todo, botones, lugar]`. */
export function pie(): [HTMLElement, HTMLElement, HTMLElement] {
  const [lugar, botones] = [
    nodo('div', 'sat-pie'),
    nodo('div', 'bloque-botones respaldo-acciones'),
  ];
  return [con(lugar, botones), botones, lugar];
}

export function dice(mensaje: Mensaje | null): HTMLElement | null {
  if (!mensaje) return null;
  const renglon = nodo('p', `mensaje-campo${mensaje.error ? ' es-error' : ''}`, mensaje.texto);
  renglon.role = 'status';
  return renglon;
}
