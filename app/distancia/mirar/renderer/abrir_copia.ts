// Abrir la copia de un papel que ya llegó. La primera vez en esta compu, una hoja dice qué es; las demás se abren solas.

import { laQueSeVe } from '../../../cimientos/panel/renderer/en_esta.ts';
import { nombreDeArchivo } from '../../../cimientos/piezas/comun/nombre_archivo.ts';
import { abriendo, soltarAperturas } from '../../../cimientos/piezas/renderer/botones/abrir.ts';
import { ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { type Hoja, hojaDe } from '../../../cimientos/piezas/renderer/hojas/hoja.ts';
import { iconoArchivo } from '../../../cimientos/piezas/renderer/iconos/iconos.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { PaperRequestView } from '../../copias/comun/registros.ts';
import { anotarVista } from './pedidos.ts';

const SE_BORRA = 'Se abre de sólo lectura y se borra al cerrar Varemo o a las 24 horas.';
const NO_SE_ABRIO = 'No se pudo abrir: vuelve a intentarlo.';

type Pedido = Pick<PaperRequestView, 'id' | 'archivo' | 'quien'>;

let hoja: Hoja;
/**
 * The request the sheet is showing, or null once it closes. It is compared by identity after a
 * wait, to know whether the sheet still belongs to the paper that was clicked.
 */
let papelPorAbrir: Pedido | null = null;

/** Ya se leyó en esta compu. */
export let hojaCopiaVista = false;
export const ponerHojaVista = (si: boolean): void => {
  hojaCopiaVista = si;
};

/** Contesta por qué no se abrió, o null. */
async function abrir({ id }: Pedido): Promise<string | null> {
  // A rejected call takes the same shape as an error answer, so callers handle a single kind of
  // failure.
  const dicho = await abriendo(varemo.abrirCopiaPapel(id).catch(() => ({ error: NO_SE_ABRIO })));
  if ('error' in dicho) return dicho.error;
  anotarVista(id);
  return null;
}

/**
 * An error, when given, takes the place of the SE_BORRA note and turns on es-error; the next call
 * without one turns it off again.
 */
export function enseñarHojaCopia(pedido: Pedido, error?: string): void {
  papelPorAbrir = pedido;
  soltarAperturas($('#copia-papel')!);
  const { archivo, quien } = pedido;
  $('#copia-papel-icono')!.innerHTML = iconoArchivo(archivo);
  ponerTexto($('#copia-papel-nombre')!, nombreDeArchivo(archivo) || archivo);
  ponerTexto($('#copia-papel-de')!, `De ${quien}`);
  decir(error ?? SE_BORRA, error !== undefined);
  hoja.abrir($('#copia-papel-abrir')!);
}

function decir(texto: string, falla = false): void {
  const nota = $('#copia-papel-nota')!;
  ponerTexto(nota, texto);
  nota.classList.toggle('es-error', falla);
}

export function cerrarCopiaPapel(): void {
  papelPorAbrir = null;
  hoja.cerrar();
}

export async function abrirCopiaPapel(pedido: Pedido): Promise<void> {
  if (!hojaCopiaVista) return enseñarHojaCopia(pedido);
  // Kept from before the wait: if the person has gone to another panel by the time the opening
  // fails, the error sheet is not put on top of it.
  const deCual = laQueSeVe();
  const error = await abrir(pedido);
  if (error && laQueSeVe() === deCual) enseñarHojaCopia(pedido, error);
}

async function abrirDesdeLaHoja(): Promise<void> {
  const pedido = papelPorAbrir;
  if (!pedido) return;
  const error = await abrir(pedido);
  // Ya se cerró, o se abrió la de otro papel.
  const sigue = papelPorAbrir === pedido;
  // A failure leaves the sheet open with the reason, and hojaCopiaVista stays false, so the
  // explanation still comes out next time.
  if (error) {
    if (sigue) decir(error, true);
    return;
  }
  if (sigue) cerrarCopiaPapel();
  // Past this point comes just the first successful opening from the sheet: the flag changes in
  // memory at once, and a failed save is ignored.
  if (hojaCopiaVista) return;
  ponerHojaVista(true);
  void varemo.marcarEntrada({ hojaCopia: true }).catch(() => {});
}

/**
 * Has to run before the sheet is shown or closed, since hoja gets its value here. If entrada
 * fails, the flag stays false and the sheet explains itself again.
 */
export function iniciarAbrirCopia(): void {
  hoja = hojaDe('copia-papel');
  $('#copia-papel-cancelar')!.addEventListener('click', cerrarCopiaPapel);
  $('#copia-papel-abrir')!.addEventListener('click', () => void abrirDesdeLaHoja());
  varemo.entrada().then(
    ({ hojaCopia }) => ponerHojaVista(hojaCopia),
    () => {},
  );
}
