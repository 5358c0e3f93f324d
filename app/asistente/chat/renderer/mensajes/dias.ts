// Los renglones que dicen de qué día es lo platicado. En un chat que se queda abierto toda la noche, por
// la mañana lo de «Hoy» ya es de «Ayer».
import { ponerTexto } from '../../../../cimientos/piezas/renderer/comunes.ts';
import { nodo } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { diaDelChat } from '../../comun/guardado.ts';
import { alReiniciar } from '../estado.ts';

/** El día en que se pintaron los que se ven. */
let pintados = new Date().toDateString();
/** Cambió el día, y lo que llegue es de hoy. */
let faltaHoy = false;

export function renglonDeDia(momento = new Date().toISOString()): HTMLElement {
  const renglon = nodo('p', 'chat-fecha', diaDelChat(momento));
  renglon.dataset.momento = momento;
  return renglon;
}

export function ponerDiasAlDia(): void {
  const hoy = new Date().toDateString();
  if (hoy === pintados) return;
  pintados = hoy;
  faltaHoy = true;
  for (const renglon of document.querySelectorAll<HTMLElement>('#mensajes .chat-fecha'))
    ponerTexto(renglon, diaDelChat(renglon.dataset.momento!));
}

/** El renglón que va antes de lo primero que llega en otro día. */
export function siEsOtroDia(): HTMLElement[] {
  ponerDiasAlDia();
  if (!faltaHoy) return [];
  faltaHoy = false;
  return [renglonDeDia()];
}

alReiniciar(() => {
  pintados = new Date().toDateString();
  faltaHoy = false;
});
