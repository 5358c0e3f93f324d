// Quien sigue con el teclado mira lo que tiene el foco: aunque arriba se pinte algo más largo, ahí se queda.
import { lugarDe, regresarA } from '../desplazar.ts';
import { seguirDeCamino } from './llevar.ts';
import { conTeclado, estaSuelto } from './lugar.ts';

/** Pinta sin que lo que tiene el foco, o lo que lo releve, cambie de lugar en la vista. */
export function sinMoverElFoco(pintar: () => void): void {
  const activo = document.activeElement;
  const lugar = conTeclado && !estaSuelto() ? lugarDe(activo!) : null;
  const seVe = lugar && lugar.distancia >= 0 && lugar.distancia < lugar.caja.clientHeight;
  pintar();
  if (!seVe) return;
  // El foco llega a lo que se hizo otra vez cuando se acaba de pintar.
  queueMicrotask(() => {
    const ahora = document.activeElement!;
    if (estaSuelto() || !lugar.caja.contains(ahora) || seguirDeCamino()) return;
    regresarA(ahora, lugar);
  });
}
