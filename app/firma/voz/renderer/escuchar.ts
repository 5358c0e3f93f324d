// «Escucharlo»: quien firma oye un documento en lugar de leerlo.
import { alDejarDeVer } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { boton } from '../../../cimientos/piezas/renderer/nodo.ts';
import { callar, hablando, hablar, porQueNo } from './voz.ts';

const VOZ_DONDE = /windows/i.test(navigator.userAgent) ? 'windows' : 'mac';
const DE_AQUI = 'Con la voz de tu compu: el texto no sale de aquí.';

/** Donde cada botón dice cómo va. */
const mensajes = new WeakMap<Element, HTMLElement>();

/** Su fila se pudo hacer otra vez mientras se leía: se le dice al botón que está ahora en la página. */
function yaNoSeLee(): void {
  for (const suyo of document.querySelectorAll('[data-escucha]')) poner(suyo, 'Escucharlo', '');
}

function poner(suyo: Element, dice: string, mensaje: string): void {
  ponerTexto(suyo, dice);
  ponerTexto(mensajes.get(suyo)!, mensaje);
}

/** Lo de un cliente no se sigue oyendo con otro a la vista: ahí no habría dónde detenerlo. */
export const iniciarEscuchar = (): void =>
  alDejarDeVer(() => {
    callar();
    // Al volver a ella, su fila sigue hecha.
    yaNoSeLee();
  });

/** `mensaje` es el renglón del documento, el mismo de su «En Word». También sirve en una copia. */
export function botonEscuchar(oir: string, mensaje: HTMLElement): HTMLButtonElement {
  const suyo = boton('boton-vidrio ver', hablando() ? 'Detener' : 'Escucharlo', async () => {
    if (hablando()) {
      callar();
      return poner(suyo, 'Escucharlo', '');
    }
    const fue = await hablar(oir, { alTerminar: yaNoSeLee });
    if (fue.ok) poner(suyo, 'Detener', DE_AQUI);
    else ponerTexto(mensaje, porQueNo(fue.razon, VOZ_DONDE));
  });
  suyo.dataset.escucha = '';
  mensajes.set(suyo, mensaje);
  if (hablando()) ponerTexto(mensaje, DE_AQUI);
  return suyo;
}
