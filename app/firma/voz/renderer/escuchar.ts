// «Escucharlo»: quien firma oye un documento en lugar de leerlo.
import { alDejarDeVer } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerRespuesta, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton } from '../../../cimientos/piezas/renderer/nodo.ts';
import { callar, hablando, hablar, porQueNo } from './voz.ts';

const VOZ_DONDE = /windows/i.test(navigator.userAgent) ? 'windows' : 'mac';
const DE_AQUI = 'Con la voz de tu compu: el texto no sale de aquí.';

/** Donde cada botón dice cómo va. */
const mensajes = new WeakMap<Element, HTMLElement>();

/** Su fila se pudo hacer otra vez mientras se leía: se le dice al botón que está ahora en la página. */
function yaNoSeLee(): void {
  for (const suyo of document.querySelectorAll('[data-escucha]')) {
    ponerTexto(suyo, 'Escucharlo');
    // Mientras se leía, ahí mismo se pudo decir que ya está en Word.
    const mensaje = mensajes.get(suyo)!;
    if (mensaje.textContent === DE_AQUI) ponerTexto(mensaje, '');
  }
}

function parar(): void {
  callar();
  // Al volver a la auditoría, su fila sigue hecha.
  yaNoSeLee();
}

/** Lo de un cliente no se sigue oyendo con otro a la vista, ni en la lista del despacho: ahí no habría dónde detenerlo. */
export function iniciarEscuchar(): void {
  alDejarDeVer(parar);
  const seEsconden = new ResizeObserver(([secciones]) => {
    if (secciones?.contentRect.width === 0) parar();
  });
  seEsconden.observe($('.visor-secciones')!);
}

/** `mensaje` es el renglón del documento, el mismo de su «En Word». También sirve en una copia. */
export function botonEscuchar(oir: string, mensaje: HTMLElement): HTMLButtonElement {
  const suyo = boton('boton-vidrio ver', hablando() ? 'Detener' : 'Escucharlo', async () => {
    if (hablando()) return parar();
    const fue = await hablar(oir, { alTerminar: yaNoSeLee });
    if (!fue.ok && fue.razon === 'callada') return;
    if (fue.ok) ponerTexto(suyo, 'Detener');
    ponerRespuesta(mensaje, fue.ok ? DE_AQUI : porQueNo(fue.razon, VOZ_DONDE));
  });
  suyo.dataset.escucha = '';
  mensajes.set(suyo, mensaje);
  if (hablando()) ponerTexto(mensaje, DE_AQUI);
  return suyo;
}
