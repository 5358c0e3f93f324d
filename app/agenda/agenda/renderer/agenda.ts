// La tarjeta de la agenda, arriba de la tabla del despacho: sólo sale si hay algo que enseñar.
import { enDespacho, soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { conLaManoQuieta } from '../../../cimientos/panel/renderer/mano.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { $, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { conMinuscula, hoyIso } from '../../../cimientos/texto/comun/fecha.ts';
import type { Abrir, AgendaApagada, AgendaSheet } from '../comun/registros.ts';
import { vecinosDeLaAgenda } from './abrir.ts';
import {
  iniciarParaTuCalendario,
  olvidarLoQueDijo,
  pintarParaTuCalendario,
} from './calendario_tuyo.ts';
import { grupoAgenda } from './fila.ts';
import { pintarFiltroAgenda } from './filtro.ts';

export const REVISA_EL_DIA = 5 * 60_000;
const YA_NO_ESTA = 'Esa auditoría ya no está en esta compu: la agenda';

let ultima: AgendaSheet | AgendaApagada | null = null;
let quien: string | null = null;
/** Lo que se le dijo al abrir una que ya no está: sigue ahí hasta que vuelva a entrar. */
let aviso = '';
/** De las hojas que se piden, vale la última. */
let pedida = 0;
/** La última para la que se volvieron a reunir las fechas. */
let reunida = 0;

const seVe = () => enDespacho && !soloVer;
const tarjeta = () => $('#despacho-agenda')!;

const cuenta = (texto: string, tono = '') => nodo('span', `cuenta ${tono}`.trim(), texto);

function pintarTitulo({ deQuien, pastillas, resumen }: AgendaSheet): void {
  const nada = 'Sin fechas por venir';
  const suyas = pastillas.length > 0 ? pastillas : [{ texto: nada, tono: '' }];
  $('#agenda-resumen')!.replaceChildren(
    ...(deQuien ? [cuenta(deQuien)] : []),
    ...suyas.map(({ texto, tono }) => cuenta(texto, tono)),
  );
  const de = deQuien ? `, ${conMinuscula(deQuien)}` : '';
  tarjeta().querySelector('.plegable-boton')!.ariaLabel =
    `Agenda de auditorías${de}: ${resumen ?? conMinuscula(nada)}`;
}

function pintarNota(selector: string, texto: string): void {
  const nota = $(selector)!;
  ponerTexto(nota, texto);
  ponerOculto(nota, !texto);
}

export function pintarAgenda(hoja: AgendaSheet | AgendaApagada): void {
  const hay = 'grupos' in hoja && (hoja.auditorias > 0 || hoja.notas.length > 0);
  ponerOculto(tarjeta(), !hay);
  if (!hay) return;
  pintarTitulo(hoja);
  pintarNota('#agenda-nota', [aviso, hoja.nota].filter(Boolean).join(' '));
  pintarFiltroAgenda(hoja, escoger);
  ponerFilas($('#agenda-grupos')!, hoja.grupos, {
    clave: grupo => grupo.clave,
    fila: grupo => grupoAgenda(grupo, abrirDeLaAgenda),
  });
  pintarNota('#agenda-notas', hoja.notas.join(' '));
  pintarParaTuCalendario(hoja.total);
}

function escoger(suyo: string | null): void {
  quien = suyo;
  olvidarLoQueDijo();
  void refrescarAgenda(false, { soloFiltro: true });
}

function pintarLaUltima(): void {
  if (!seVe()) return;
  if (ultima) pintarAgenda(ultima);
  else ponerOculto(tarjeta(), true);
}

export async function refrescarAgenda(forzar = false, { soloFiltro = false } = {}): Promise<void> {
  if (forzar) olvidarLoQueDijo();
  if (!soloFiltro) {
    if (ultima) pintarAgenda(ultima);
    else ponerOculto(tarjeta(), true);
  }
  pedida += 1;
  const esta = pedida;
  if (!soloFiltro) reunida = esta;
  const hoja = await varemo.agenda({ forzar, quien, soloFiltro }).catch(() => null);
  if (esta !== pedida) {
    // Escogió de quién mientras se reunían: lo que ve es de las de antes.
    if (hoja && esta === reunida && seVe()) void refrescarAgenda(false, { soloFiltro: true });
    return;
  }
  ultima = hoja ?? ultima;
  // Lo de abajo no se recorre cuando alguien ya lo va a picar; lo que acaba de escoger aquí sí sale en seguida.
  if (soloFiltro) pintarLaUltima();
  else conLaManoQuieta(pintarLaUltima);
}

/** Se entra a las auditorías del despacho: empieza con las de todos. */
export function entrarALaAgenda(forzar: boolean): Promise<void> {
  aviso = '';
  quien = null;
  if (ultima && 'quien' in ultima && ultima.quien) ultima = null;
  return refrescarAgenda(forzar);
}

export async function abrirDeLaAgenda(cual: Abrir): Promise<void> {
  if ((await vecinosDeLaAgenda.abrir?.(cual)) !== false) return;
  aviso = `${YA_NO_ESTA} se pone al día.`;
  await refrescarAgenda(true);
  aviso = `${YA_NO_ESTA} ya está al día.`;
  if (seVe() && ultima) pintarAgenda(ultima);
}

/** Pasó la medianoche con la lista a la vista: «Hoy» ya es otro. Contesta si pidió otra hoja. */
export function revisarDiaDeLaAgenda(ahora = new Date()): boolean {
  if (!seVe() || !ultima || !('hoy' in ultima) || ultima.hoy === hoyIso(ahora)) return false;
  void refrescarAgenda();
  return true;
}

export function iniciarAgenda(): void {
  iniciarParaTuCalendario();
  setInterval(revisarDiaDeLaAgenda, REVISA_EL_DIA);
  varemo.alCopias(() => seVe() && void refrescarAgenda());
}
