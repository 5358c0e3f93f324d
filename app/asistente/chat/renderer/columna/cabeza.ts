// La cabeza del chat: una palabra dice en qué va el asistente. Si no cabe todo, cede primero lo que
// la explica, luego ella, luego los botones bajan a otro renglón, y el título es lo último que se corta.
import { $, nodo } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { porCuadro } from '../../../../cimientos/piezas/renderer/pantalla.ts';

const pixeles = (medida: string) => Number.parseFloat(medida) || 0;

export function ajustarCabezaChat(): void {
  const cabeza = $('#chat-cabeza');
  const titulo = cabeza?.querySelector<HTMLElement>('.chat-titulo');
  const acciones = cabeza?.querySelector<HTMLElement>('.chat-acciones');
  if (!cabeza || !titulo || !acciones) return;
  $('#estado-chat')!.title = $('#texto-estado')!.textContent;
  cabeza.classList.remove('sin-resto', 'apretada', 'en-dos');
  const { paddingLeft, paddingRight, columnGap } = getComputedStyle(cabeza);
  const libre = cabeza.clientWidth - pixeles(paddingLeft) - pixeles(paddingRight);
  const cabe = () => titulo.scrollWidth + acciones.offsetWidth + pixeles(columnGap) <= libre;
  for (const cede of ['sin-resto', 'apretada']) {
    if (cabe()) return;
    cabeza.classList.add(cede);
  }
  cabeza.classList.toggle('en-dos', titulo.scrollWidth > titulo.clientWidth);
}

/** Cómo se ve el punto: late mientras trabaja, en verde si está libre y en amarillo si algo le falta. */
function tonoDe(palabra: string): string {
  if (palabra === 'Listo') return 'ok';
  return /^(Trabajando|Deteniendo)|…$/.test(palabra) ? 'vivo' : 'warn';
}

/** «Deteniendo…» se entiende sin « en cuanto acabe el paso en que va». */
const CON_RESTO = /^(.+?)((?:(?<=…) |: ).+)$/;

/** En un turno cambia a cada rato: quien la oye ya sabe que trabaja, y sólo se le dice cuando es otra cosa. */
const EN_UN_TURNO = /^(Pensando|Escribiendo|Trabajando)…$/;

/** Enseña una palabra; la misma no toca la página. */
export function ponerEstado(palabra: string): void {
  const estado = $('#texto-estado')!;
  if (estado.textContent === palabra) return;
  const sigueEnElTurno = EN_UN_TURNO.test(estado.textContent) && EN_UN_TURNO.test(palabra);
  $('#estado-chat')!.ariaLive = sigueEnElTurno ? 'off' : 'polite';
  const [, primero = palabra, resto = ''] = CON_RESTO.exec(palabra) ?? [];
  estado.replaceChildren(primero, nodo('span', 'estado-resto', resto));
  $('#estado-chat')!.dataset.tono = tonoDe(palabra);
  ajustarCabezaChat();
}

export const iniciarCabeza = (): void =>
  new ResizeObserver(porCuadro(ajustarCabezaChat)).observe($('#chat-cabeza')!);
