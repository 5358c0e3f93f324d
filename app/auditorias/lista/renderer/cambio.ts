// Pasar de una auditoría a otra sin cortar lo que se trabaja. Lo que se ve de la anterior lo cambia
// cada tema al mostrarse la vista de trabajo con otra auditoría abierta.

import { caja, chat } from '../../../asistente/chat/renderer/estado.ts';
import {
  confirmarCambio,
  quedarse,
} from '../../../asistente/chat/renderer/platica/cambiar_auditoria.ts';
import { pasarA } from '../../../asistente/chat/renderer/platica/restaurar.ts';
import { despacho, entrarALaAuditoria } from '../../../cimientos/marco/renderer/despacho.ts';
import { traerLateral } from '../../../cimientos/marco/renderer/lateral.ts';
import { mostrar, vistaActual } from '../../../cimientos/marco/renderer/vistas.ts';
import type { RenglonDeAuditoria } from '../../../cimientos/nucleo/comun/registros.ts';
import { mudarLoGuardado } from '../../../cimientos/piezas/renderer/almacen.ts';
import { dejarAviso } from '../../../cimientos/piezas/renderer/botones/globo.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { comoDesplazar } from '../../../cimientos/piezas/renderer/pantalla.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { carpetaDe, partesDe } from '../../../cimientos/puente/comun/trabajo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';

/** El renglón de esa carpeta de trabajo: dos auditorías pueden llamarse igual. */
const renglonDe = (trabajo: string): HTMLElement | undefined =>
  [...document.querySelectorAll<HTMLElement>('.auditorias .auditoria')].find(
    boton => boton.dataset.trabajo === trabajo,
  );

/** Lleva a la caja de una carpeta que no se encuentra, donde se busca o se quita. Contesta false si ya no está en la lista. */
export function irALaPerdida(trabajo: string): boolean {
  // De una que no se encuentra sólo hay un renglón, con el año que se le conozca.
  const { carpeta } = partesDe(trabajo);
  const caja = [...document.querySelectorAll<HTMLElement>('.auditorias .auditoria')]
    .find(boton => partesDe(boton.dataset.trabajo ?? '').carpeta === carpeta)
    ?.parentElement?.querySelector('.caja-auditoria');
  if (!caja) return false;
  traerLateral();
  caja.scrollIntoView({ block: 'nearest', behavior: comoDesplazar() });
  caja.querySelector('button')?.focus({ preventScroll: true });
  return true;
}

/** Lo que se dijo de una que se buscó mal ya no viene al caso. */
function olvidarErrores(): void {
  for (const error of document.querySelectorAll<HTMLElement>('.error-perdida')) error.hidden = true;
}

let cambios = 0;
/** Una se está abriendo. */
let abriendo = false;

/** Lo que tarda en verse que una se está abriendo: casi todas abren antes. */
const SE_NOTA = 300;

const yaNoAbre = () =>
  document.querySelector('.auditoria[aria-busy]')?.removeAttribute('aria-busy');

/** Lo que pide un clic en su renglón. `actual` es el marcado; `abierta`, la que tiene esta compu. */
export async function elegirAuditoria(
  { trabajo, existe }: RenglonDeAuditoria,
  actual: boolean,
  abierta = actual,
): Promise<void> {
  quedarse();
  olvidarErrores();
  if (despacho?.enPantalla() && abierta && existe) return entrarALaAuditoria();
  if (!existe) return void irALaPerdida(trabajo);
  // Si su asistente se cerró, aquí se vuelve a abrir. Si otra abre, o ya abrió y la lista todavía no lo dice, picarla es
  // quedarse en ella.
  const yaSeIba = abriendo || (chat.auditoria !== null && chat.auditoria !== trabajo);
  if (actual && !yaSeIba) return mostrar('asistente');
  if (!(await confirmarCambio(trabajo))) return;
  despacho?.salir();
  // Abrirla puede tardar, y en la lista ya se ve la nueva: lo que se escriba no es para la de antes.
  caja?.habilitar(false);
  const [este, desde] = [++cambios, vistaActual];
  abriendo = true;
  yaNoAbre();
  const reloj = setTimeout(() => {
    if (este === cambios) renglonDe(trabajo)?.setAttribute('aria-busy', 'true');
  }, SE_NOTA);
  const { ok, error } = await varemo
    .cambiarAuditoria(trabajo)
    .catch((error: Error) => ({ ok: false, error: error.message }));
  clearTimeout(reloj);
  if (este === cambios) {
    abriendo = false;
    yaNoAbre();
  }
  if (ok) pasarA(trabajo);
  // Si mientras se picó otra, la caja espera a ésa.
  if (ok || este === cambios) caja?.habilitar(ok || chat.sesionLista);
  // A quien ya está en otra cosa no se le trae de regreso.
  if (ok && vistaActual === desde) mostrar('asistente');
  const boton = renglonDe(trabajo);
  if (error && boton) dejarAviso(boton, { estado: error });
}

/** Abre la carpeta de una auditoría que se busca en la compu, quizá en lugar de una perdida. Contesta si abrió. */
export async function buscarAuditoria(
  perdida: Trabajo | null,
  error: HTMLElement,
): Promise<boolean> {
  if (!(await confirmarCambio())) return false;
  olvidarErrores();
  const respuesta = await varemo.abrirAuditoria(...(perdida === null ? [] : [perdida]));
  ponerTexto(error, respuesta.error ?? '');
  ponerOculto(error, !respuesta.error);
  // En una lista larga queda abajo de lo que se ve.
  if (respuesta.error) error.scrollIntoView({ block: 'nearest', behavior: comoDesplazar() });
  const { trabajo, deAntes } = respuesta;
  if (!trabajo) return false;
  if (deAntes) mudarLoGuardado(deAntes, carpetaDe(trabajo));
  pasarA(trabajo);
  entrarALaAuditoria();
  return true;
}
