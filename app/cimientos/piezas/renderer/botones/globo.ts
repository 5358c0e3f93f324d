// El globo pegado a un botón: dice por qué está apagado, pregunta antes de actuar o deja un aviso.
// Hay uno solo en la página, así que a lo más uno está abierto.

import { ponerTexto } from '../comunes.ts';
import { traer } from '../desplazar.ts';
import { deHoy } from '../filas_vivas.ts';
import { $, boton, nodo } from '../nodo.ts';
import { parteDe, vaConTab } from '../teclado/lugar.ts';
import { vecinos } from '../vecinos.ts';
import type { BotonDeGlobo, ConGlobo, Globo } from './que_dice.ts';
import { renglonesPregunta } from './renglones.ts';

let globoDe: ConGlobo | null = null;
/** Lo que se dejó dicho en él, si se queda. */
let avisoDejado: Globo | null = null;
let globoPintado = '';
let globoEsPregunta = false;

const ANCLA = 'popovertarget';
const elGlobo = () => $('#globo')!;
const abierto = () => document.querySelector('#globo:popover-open') !== null;
const firma = (globo: Globo) => JSON.stringify(globo);
const sinEstado = (firmado: string) => firma({ ...JSON.parse(firmado), estado: '' });

/** El elemento está en la página y nada lo esconde. */
export const aLaVista = (elemento: Element): boolean =>
  elemento.isConnected && !elemento.closest('[hidden]');

const claseDe = (acento: BotonDeGlobo[1]): string =>
  acento === 'peligro'
    ? 'boton-vidrio peligro'
    : acento === 'texto'
      ? 'boton-texto'
      : acento
        ? 'boton-acento'
        : 'boton-vidrio';

const botonDeGlobo = ([texto, acento, alPicar]: BotonDeGlobo): HTMLButtonElement =>
  boton(claseDe(acento), texto, () => {
    cerrarGlobo();
    alPicar?.();
  });

/** Llena una parte del globo, y la esconde si no tiene nada. */
function llenar(parte: string, contenido: readonly (Node | string)[]) {
  const elemento = $(`#globo-${parte}`)!;
  elemento.replaceChildren(...contenido);
  elemento.hidden = contenido.length === 0;
}

export function pintarGlobo(globo: Globo): void {
  globoPintado = firma(globo);
  const { titulo, que, estado, nota } = globo;
  llenar('titulo', titulo ? [titulo] : []);
  llenar('que', que ? [que] : []);
  llenar('renglones', renglonesPregunta(globo));
  const punto = globo.vivo ? [nodo('span', 'punto-vivo')] : [];
  llenar('estado', estado ? [...punto, nodo('span', '', estado)] : []);
  llenar('nota', nota ? [nota] : []);
  llenar('botones', (globo.botones ?? []).map(botonDeGlobo));
  elGlobo().ariaLabel = titulo || estado || null;
}

function soltarAncla() {
  for (const ancla of document.querySelectorAll(`[${ANCLA}]`)) ancla.removeAttribute(ANCLA);
}

/** Abre el globo de un botón; si ya era el suyo, lo cierra. */
export function abrirGlobo(boton: ConGlobo, globo: Globo = boton.globo ?? {}): void {
  // El botón es el ancla del globo: sin esto, el clic en curso lo volvería a cerrar (o a abrir) al acabar.
  if (window.event?.type === 'click') window.event.preventDefault();
  if (abierto()) {
    const eraSuyo = globoDe === boton;
    cerrarGlobo();
    if (eraSuyo) return;
  } else if (globoDe === boton) {
    // El ancla de un botón que manda su forma no cuenta: la página ya cerró su globo al oprimirlo.
    return;
  }
  soltarAncla();
  boton.setAttribute(ANCLA, 'globo');
  globoDe = boton;
  globoEsPregunta = !!globo.pregunta;
  avisoDejado = globo.seQueda ? globo : null;
  const { left, width } = boton.getBoundingClientRect();
  const elemento = elGlobo();
  elemento.classList.toggle('hacia-la-izquierda', left + width / 2 > innerWidth / 2);
  pintarGlobo(globo);
  elemento.showPopover({ source: boton });
  // En una pregunta el primero es «Cancelar»: un Enter de más no actúa.
  const principal = globoEsPregunta ? null : $('#globo-botones .boton-acento');
  (principal ?? $('#globo-botones button'))?.focus({ preventScroll: true });
}

export function cerrarGlobo(): void {
  if (abierto()) elGlobo().hidePopover();
  globoDe = null;
}

/** El botón cuyo globo está abierto, o null. */
export const globoAbiertoDe = (): ConGlobo | null => (abierto() ? globoDe : null);

/** El de un botón que ya no está no se ve, aunque siga abierto. */
export const seVeElGlobo = (): boolean => globoAbiertoDe()?.checkVisibility() === true;

export function cerrarGloboDe(boton: ConGlobo): void {
  if (globoDe === boton) cerrarGlobo();
}

/** Con otra auditoría en la página, un botón con la misma clave ya no es el mismo. */
let vuelta = 0;
export const olvidarBotones = (): void => void vuelta++;

/** Al picar: para saber después si todavía se ve la misma auditoría. */
export function enLaMisma(): () => boolean {
  const desde = vuelta;
  return () => desde === vuelta;
}

/** El botón que hoy tiene esa clave: en la primera de esas partes que lo tenga o, si ninguna, donde esté. */
export function botonDe(clave: string, ...partes: (Element | null)[]): HTMLElement | null {
  const suyo = `[data-pregunta="${CSS.escape(clave)}"]`;
  const parte = partes.find(una => una?.isConnected && una.querySelector(suyo)) ?? document;
  return parte.querySelector<HTMLElement>(suyo);
}

/**
 * Contesta cuál es hoy ese botón, aunque mientras lo hayan pintado otra vez; null si ya no está a la vista o, aunque
 * sea el mismo, ya es de otra auditoría.
 */
export function seguirBoton(boton: HTMLElement | null | undefined): () => HTMLElement | null {
  const desde = vuelta;
  const clave = boton?.dataset.pregunta;
  const parte = boton ? parteDe(boton) : null;
  return () => {
    if (!boton || desde !== vuelta) return null;
    const hoy = !boton.isConnected && clave ? botonDe(clave, parte) : deHoy(boton);
    return hoy && aLaVista(hoy) ? hoy : null;
  };
}

/** Deja un aviso en el globo del botón, hasta que la persona lo cierre; en el de hoy, si su renglón se pintó otra vez. */
export function dejarAviso(boton: ConGlobo, aviso: Globo): void {
  const hoy = deHoy(boton);
  if (!hoy || !aLaVista(hoy)) return;
  cerrarGloboDe(hoy);
  abrirGlobo(hoy, { ...aviso, seQueda: true });
}

/** La razón que hoy daría un botón apagado. */
export const razonDe = (boton: ConGlobo): Globo | null | undefined =>
  vecinos.razonDe ? vecinos.razonDe(boton) : boton.globo;

/** Quien lee un aviso lo sigue leyendo aunque su renglón se haya pintado otra vez; lo demás se cierra. */
function sinSuBoton(boton: ConGlobo): void {
  const aviso = avisoDejado;
  cerrarGlobo();
  if (aviso && deHoy(boton)?.checkVisibility()) dejarAviso(boton, aviso);
}

/** Pone el globo abierto al día después de repintar: se cierra si lo que dice ya no aplica. */
export function refrescarGlobo(): void {
  if (!globoDe || !abierto()) return;
  const apagado = globoDe.ariaDisabled === 'true';
  const sobra = globoEsPregunta ? apagado : !avisoDejado && !globoDe.globo;
  if (!aLaVista(globoDe)) sinSuBoton(globoDe);
  else if (sobra) cerrarGlobo();
  else if (!globoEsPregunta && !avisoDejado) actualizar(razonDe(globoDe) ?? {});
}

function actualizar(globo: Globo) {
  const nueva = firma(globo);
  if (nueva === globoPintado) return;
  const texto = $('#globo-estado > span:last-child');
  // Un avance cambia varias veces por segundo: si sólo cambió eso, los botones se quedan quietos.
  if (texto && globo.estado && sinEstado(nueva) === sinEstado(globoPintado)) {
    ponerTexto(texto, globo.estado);
    globoPintado = nueva;
  } else pintarGlobo(globo);
}

export function montarGlobo(): void {
  // Sin su botón a la vista, el globo se iría a la esquina de la ventana.
  const ancla = new ResizeObserver(() => {
    if (globoDe?.checkVisibility() === false) sinSuBoton(globoDe);
  });
  // El globo sólo se ve junto a su botón: si lo que llega al panel lo saca de la vista, regresa. Si lo movió la persona, no.
  let seVeia = false;
  const vista = new IntersectionObserver(vistas => {
    const seVe = vistas.at(-1)!.isIntersecting;
    if (seVeia && !seVe && globoDe?.checkVisibility()) traer(globoDe);
    seVeia = seVe;
  });
  for (const gesto of ['wheel', 'touchmove', 'keydown'])
    document.addEventListener(gesto, () => vista.disconnect(), { capture: true, passive: true });
  // Ni si arrastra la barra, o la aplicación la lleva a otra parte: un aviso que picó.
  for (const gesto of ['pointerdown', 'focusin'])
    document.addEventListener(gesto, ({ target }) => {
      if (target !== globoDe && !elGlobo().contains(target as Node)) vista.disconnect();
    });
  // Quien sigue de largo con Tab no lo deja abierto: taparía aquello a lo que llega.
  const suyo = (uno: EventTarget | null) => uno === globoDe || elGlobo().contains(uno as Node);
  document.addEventListener('focusout', ({ target, relatedTarget: a }) => {
    if (a && abierto() && vaConTab() && suyo(target) && !suyo(a)) cerrarGlobo();
  });
  // Desde que empieza a cerrarse: un clic enseguida en su botón lo abriría otra vez, con lo que ya decía.
  elGlobo().addEventListener('beforetoggle', suceso => {
    if ((suceso as ToggleEvent).newState === 'closed') soltarAncla();
  });
  elGlobo().addEventListener('toggle', suceso => {
    ancla.disconnect();
    vista.disconnect();
    seVeia = false;
    // Si se cerró y se abrió en el mismo instante, lo que hay es del globo nuevo.
    if ((suceso as ToggleEvent).newState !== 'closed') {
      if (globoDe) {
        ancla.observe(globoDe);
        vista.observe(globoDe);
      }
      return;
    }
    globoDe = null;
    globoEsPregunta = false;
    avisoDejado = null;
  });
}
