// A la persona le quitaron el acceso a su despacho: la página entera lo dice y le ofrece volver.

import type { ComoVuelve } from '../../../cimientos/nube/comun/registros.ts';
import { ponerSinAcceso, sinAcceso } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { apagar } from '../../../cimientos/piezas/renderer/botones/apagar.ts';
import { botonesJuntos, iconoEn, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { correoSoporte } from '../../../cimientos/piezas/renderer/hojas/ayuda.ts';
import { $, boton, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { conMayuscula } from '../../../cimientos/texto/comun/fecha.ts';
import type { Cuenta } from '../comun/vista.ts';

/** De quién llega la invitación nueva: la del titular no la hace nadie más de su despacho. */
const PIDELA: Readonly<Record<ComoVuelve, string>> = {
  otra_compu:
    'hazte una invitación desde tu otra compu, en “Personas del despacho”: nadie más te puede invitar',
  soporte:
    'escríbele a soporte, que comprueba quién eres y te da una invitación: nadie de tu despacho te puede invitar',
};
let vuelve: ComoVuelve | undefined;

/** Por qué no se puede pedir trabajo. */
export const porQueSinAcceso = (): string =>
  `Ya no tienes acceso a Varemo: ${vuelve ? PIDELA[vuelve] : 'pídele una invitación nueva a quien administra la cuenta de tu despacho'}.`;
const SE_QUEDAN =
  'Tus auditorías de esta compu se quedan aquí; las copias de las de otras compus se borran. Con la invitación nueva, entras otra vez.';

const alCambiar: ((sinAcceso: boolean) => void)[] = [];

/** Corre cuando le quitan el acceso a la persona y cuando lo recupera. */
export const alCambiarAcceso = (f: (sinAcceso: boolean) => void): void => void alCambiar.push(f);

function armarAviso(aviso: HTMLElement, pegarInvitacion: (() => unknown) | null): void {
  const texto = nodo('p');
  texto.id = 'aviso-sin-acceso-texto';
  aviso.replaceChildren(
    iconoEn(nodo('h2', '', 'Ya no tienes acceso a Varemo'), 'sellado'),
    texto,
    nodo('p', 'nota', SE_QUEDAN),
  );
  if (vuelve) aviso.append(nodo('p', '', `${conMayuscula(PIDELA[vuelve])}.`));
  if (vuelve === 'soporte') aviso.append(correoSoporte());
  if (!pegarInvitacion) return;
  const pegar = boton('boton-acento', 'Pegar mi invitación', pegarInvitacion);
  aviso.append(botonesJuntos('aviso-botones', pegar));
}

/** `pegarInvitacion` lleva a donde se pega, si ya hay dónde. */
export function pintarSinAcceso(
  vista: Cuenta | null | undefined,
  pegarInvitacion: (() => unknown) | null = null,
): void {
  if (!vista || (!vista.sinAcceso && !sinAcceso)) return;
  // No poder revisar la cuenta no le regresa el acceso a nadie.
  if (vista.error && !vista.sinAcceso) return;
  const cambio = sinAcceso !== !!vista.sinAcceso;
  ponerSinAcceso(!!vista.sinAcceso);
  vuelve = vista.vuelve;
  const aviso = $('#aviso-sin-acceso')!;
  if (sinAcceso) {
    if (cambio) armarAviso(aviso, pegarInvitacion);
    ponerTexto($('#aviso-sin-acceso-texto')!, vista.error ?? '');
  }
  aviso.hidden = !sinAcceso;
  apagar($('#nueva-auditoria')!, sinAcceso && { estado: porQueSinAcceso() });
  if (cambio) for (const f of alCambiar) f(sinAcceso);
}
