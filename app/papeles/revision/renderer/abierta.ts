// El papel que se revisa, y las partes de su hoja que dicen algo de él.

import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { type Hoja, hojaDe } from '../../../cimientos/piezas/renderer/hojas/hoja.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { enfocarEn } from '../../../cimientos/piezas/renderer/teclado/llevar.ts';
import { conTeclado, estaSuelto } from '../../../cimientos/piezas/renderer/teclado/lugar.ts';
import type { EnRevision } from './fuentes.ts';
import type { Leido, Origen, PedirCambio, Siguiente } from './origen.ts';

const POR_QUE =
  'Por qué lo apruebas con sus pendientes abiertos, en una línea: queda con tu aprobación y el asistente la revisa…';

export const YA_ESTA = 'Ese papel ya está aprobado.';

export interface Abierta extends EnRevision, Leido {
  readonly origen: Origen;
  readonly llave: string | null;
  /** El que se ofrece después de éste. */
  readonly siguiente: () => Siguiente | null;
  /** Abre la versión de hoy en lugar de ésta; null si no hay otra que se revise. */
  readonly laNueva: () => ((boton: HTMLButtonElement) => unknown) | null;
  /** Lo corrigió quien lo aprueba, y decidió aprobarlo: su nota dice por qué. */
  deTodosModos: boolean;
  /** Se le preguntó si ya revisó sus fuentes. */
  pregunto: boolean;
  /** En lugar de aprobarlo, pide un cambio. */
  cambia: PedirCambio | null;
  /** Su aprobación va en camino. */
  enviando: boolean;
  /** Por qué ya no se decide en esta hoja. */
  yaNo: 'aprobado' | 'es otro' | 'se pidió' | null;
  /** Desde cuándo se ve lo que el botón aprobaría. */
  desde: number;
  /** Los pendientes que el panel ha traído abiertos. */
  readonly enPanel: Set<string>;
}

export let actual: Abierta | null = null;

export function ponerActual(esta: Abierta | null): void {
  actual = esta;
}

let hoja: Hoja | undefined;
export const laHoja = (): Hoja => (hoja ??= hojaDe('aprobar'));

export const nota = () => $<HTMLTextAreaElement>('#aprobar-nota')!;
export const quien = () => $<HTMLInputElement>('#aprobar-quien')!;
export const aprobar = () => $<HTMLButtonElement>('#aprobar-boton')!;
export const cuerpo = () => $('#aprobar-cuerpo')!;

/** Lo que se contesta en la forma se lee junto a su botón. */
export const hastaAbajo = () => {
  cuerpo().scrollTop = cuerpo().scrollHeight;
};

export function decir(texto: string, falla = false) {
  const mensaje = $('#aprobar-mensaje')!;
  ponerTexto(mensaje, texto);
  mensaje.classList.toggle('es-error', falla);
  ponerOculto(mensaje, !texto);
}

/** Lo que se lee en el aviso es por qué no salió lo que se mandó: al mandarlo otra vez ya no se sabe. */
export let seRechazo = false;

export function avisarRechazo(titulo: string, texto: string, suyo?: HTMLElement) {
  avisar(titulo, texto, suyo);
  seRechazo = true;
}

export function avisar(titulo: string, texto = '', suyo?: HTMLElement) {
  seRechazo = false;
  ponerTexto($('#aprobar-aviso-titulo')!, titulo);
  ponerTexto($('#aprobar-aviso-texto')!, texto);
  $('#aprobar-aviso-botones')!.replaceChildren(...(suyo ? [suyo] : []));
  ponerOculto($('#aprobar-aviso-botones')!, !suyo);
  ponerOculto($('#aprobar-aviso')!, !titulo);
  // A quien escribe su nota no se le quita de enfrente.
  if (!titulo || document.activeElement === nota()) return;
  cuerpo().scrollTop = 0;
  // El foco, al regresar al botón que esperaba, se llevaría la vista con él.
  if (conTeclado && estaSuelto()) enfocarEn($('#aprobar-aviso')!);
}

/** Quien escribe su nota no ve lo de arriba: lo que cambió lo lee junto a ella. */
export function decirJuntoALaNota(texto: string) {
  if (document.activeElement === nota() || nota().value) decir(texto);
}

/** El pie de quien lo revisa: aprobarlo, o pedirle un cambio donde se pueda desde aquí. */
export function listaParaAprobar({ origen, pendientes }: Abierta) {
  decir('');
  nota().placeholder = pendientes.length > 0 ? POR_QUE : origen.campo;
  ponerTexto(aprobar(), origen.rotulo(pendientes.length));
  ponerOculto($('#aprobar-cancelar')!, true);
  ponerOculto($('#aprobar-cambio')!, !origen.pedirCambio);
  ponerOculto($('#aprobar-ayuda-distancia')!, !origen.pedirCambio);
}

export function quitarPregunta() {
  if (!actual?.pregunto) return;
  actual.pregunto = false;
  listaParaAprobar(actual);
}

/** Un aviso pudo abrir otra auditoría, u otro año, y la hoja apenas se cierra: sus papeles se llaman igual y no dicen nada de éste. */
export const seVeLaSuya = ({ trabajo }: Pick<Abierta, 'trabajo'>): boolean =>
  visor?.trabajo === trabajo;
