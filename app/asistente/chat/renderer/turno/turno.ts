// Un turno del asistente, desde que la página lo empieza.
import { $ } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { ponerEstado } from '../columna/cabeza.ts';
import { caja, cambiar, chat, estadoLibre } from '../estado.ts';

/** La página le manda algo que empieza un turno. */
export function empezarTurno(): void {
  cambiar({ ultimaRestaurada: null, ocupado: true, inicioTurno: Date.now() });
  ponerEstado('Pensando…');
}

/** La sesión contesta, o no: con ella se prende la caja. */
export function habilitar(si: boolean): void {
  cambiar({ sesionLista: si });
  caja?.habilitar(si);
}

/** Lo que sigue es escribirle. A quien ya escribe en otro lado, o está en una hoja, no se le mueve. */
export function alEscribir(): void {
  if (!document.activeElement?.closest('input, textarea, select, .hoja'))
    $('#entrada-chat')!.focus({ preventScroll: true });
}

export function ponerActividad(texto?: string): void {
  cambiar({ actividad: texto ? { texto, t: Date.now() } : null });
}

/** La palabra de un asistente libre se pone al día sola; ninguna otra se toca. */
export function refrescarLibre(): void {
  const palabra = $('#texto-estado')?.textContent ?? '';
  if (!chat.ocupado && /^(Listo|Trabajando|Sin su carpeta)$/.test(palabra))
    ponerEstado(estadoLibre());
}
