// El lugar de quien sigue con el teclado. Lo que tenía el foco se pinta otra vez, se apaga mientras trabaja
// o se va: aquí vuelve a lo mismo, si no a su renglón, si no al que sigue, y si no al título de su sección.
// Una hoja que se cierra lo regresa igual a quien la abrió. Ninguna pantalla tiene que cuidarlo.
import { enPantalla } from '../pantalla.ts';

export const SE_ENFOCA =
  'button, [href], input, select, textarea, summary, [tabindex]:not([tabindex="-1"])';

export const seEnfoca = (elemento: Element): boolean =>
  elemento.matches(SE_ENFOCA) && !elemento.matches(':disabled') && enPantalla(elemento);

/** Donde se escribe sólo se llega queriendo: un Enter que era de un botón mandaría lo que quedó ahí. */
export const SE_ESCRIBE = 'textarea, input';

/** Nada lo tiene: la vista entera tampoco cuenta. */
export const estaSuelto = (): boolean =>
  !document.activeElement || document.activeElement.matches('body, .vista');

/** Donde quedó el foco solo, mientras la persona no oprima nada. */
let puesto: Element | null = null;

/** Nadie lo tiene, o quedó ahí solo: quien sabe mejor a dónde sigue la persona lo puede llevar. */
export const nadaTieneElFoco = (): boolean => estaSuelto() || document.activeElement === puesto;

/** Lo que se abre sobre lo demás, o en su lugar: al cerrarse se vuelve a donde se estaba. */
const ENCIMA = '.hoja-fondo, [popover], [role="menu"], .vista';
const PARTES = `${ENCIMA}, section.glass, aside.glass`;

let espera = false;

/** Lo último que hizo la persona fue picar algo: todavía espera lo que pidió. */
export const picoYEspera = (): boolean => espera;

interface Lugar {
  elemento: HTMLElement;
  rotulo: string;
  /** Lo que lo contiene, de adentro hacia afuera, y qué número es ahí entre los que dicen lo mismo. */
  dentroDe: readonly { caja: HTMLElement; orden: number }[];
}

const CUANTOS = 30;
/** Por dónde pasó el foco; al final, lo último. */
let rastro: Lugar[] = [];

const filas = new WeakSet<Element>();
const relevos = new WeakMap<Element, HTMLElement>();

/** Un renglón de una lista que se pinta otra vez. */
export const esFila = (fila: Element): void => void filas.add(fila);

/** Un renglón que se va deja en su lugar al que se hizo otra vez, o al que sigue. */
export const relevar = (fila: Element, relevo: HTMLElement): void => void relevos.set(fila, relevo);

/** Lo mismo, o lo que está ahora en su lugar. */
function vigente(caja: HTMLElement): HTMLElement | null {
  // Un renglón que regresó pudo relevar al que lo había relevado.
  const pasaron = new Set<HTMLElement>();
  let una: HTMLElement | undefined = caja;
  while (una && !una.isConnected && !pasaron.has(una)) {
    pasaron.add(una);
    una = relevos.get(una);
  }
  return una?.isConnected ? una : null;
}

const rotuloDe = (elemento: HTMLElement): string =>
  `${elemento.tagName} ${elemento.ariaLabel ?? elemento.getAttribute('placeholder') ?? elemento.textContent}`;

const controles = (caja: Element) => [...caja.querySelectorAll<HTMLElement>(SE_ENFOCA)];

const igualesEn = (caja: Element, rotulo: string) =>
  controles(caja).filter(uno => rotuloDe(uno) === rotulo);

/** Sólo lee cómo están puestas las cosas: medirlas a media pintada movería la vista. */
function lugarDe(elemento: HTMLElement): Lugar {
  const rotulo = rotuloDe(elemento);
  const antes = igualesEn(elemento.closest(PARTES) ?? document.body, rotulo);
  antes.length = Math.max(0, antes.indexOf(elemento));
  const dentroDe: Lugar['dentroDe'][number][] = [];
  for (let caja = elemento.parentElement; caja; caja = caja.parentElement)
    dentroDe.push({ caja, orden: antes.filter(uno => caja!.contains(uno)).length });
  return { elemento, rotulo, dentroDe };
}

function anotar(elemento: HTMLElement): void {
  rastro = rastro.filter(lugar => lugar.elemento !== elemento).slice(1 - CUANTOS);
  rastro.push(lugarDe(elemento));
}

/** El mismo control, aunque se haya hecho otra vez. */
function elMismo({ elemento, rotulo, dentroDe }: Lugar): HTMLElement | null {
  if (elemento.isConnected) return seEnfoca(elemento) ? elemento : null;
  for (const { caja, orden } of dentroDe) {
    const viva = vigente(caja);
    if (!viva) continue;
    const iguales = igualesEn(viva, rotulo);
    return iguales.slice(0, orden + 1).findLast(seEnfoca) ?? iguales.find(seEnfoca) ?? null;
  }
  return null;
}

/** La hoja, la sección o la tarjeta donde está. */
function parteDe({ dentroDe }: Lugar): HTMLElement {
  const viva = dentroDe.find(({ caja }) => caja.isConnected)?.caja;
  return viva?.closest<HTMLElement>(PARTES) ?? document.body;
}

function filaDe({ dentroDe }: Lugar): HTMLElement | null {
  for (const { caja } of dentroDe) {
    const viva = filas.has(caja) ? vigente(caja) : null;
    if (viva && enPantalla(viva)) return viva;
  }
  return null;
}

/** De una tarjeta que ya no se ve, lo que sigue; si era la última, lo de antes. */
function loQueSigue(parte: HTMLElement): HTMLElement | null {
  const todos = controles(parte.parentElement ?? parte).filter(uno => !uno.matches(SE_ESCRIBE));
  const despues = (uno: HTMLElement) =>
    parte.compareDocumentPosition(uno) === Node.DOCUMENT_POSITION_FOLLOWING;
  return (
    todos.find(uno => despues(uno) && seEnfoca(uno)) ??
    todos.findLast(uno => !despues(uno) && seEnfoca(uno)) ??
    null
  );
}

/** De una vista se vuelve a otra: lo que se tocó en la barra de arriba no es de donde se venía. */
const sigueAbajoDe = (parte: HTMLElement, lugar: Lugar): boolean =>
  !parte.matches('.vista') || parteDe(lugar).closest('.vista') !== null;

/** A dónde vuelve quien estaba en el último de esos lugares. */
function destinoDe(lugares: readonly Lugar[]): HTMLElement | null {
  const ultimo = lugares.at(-1);
  if (!ultimo) return null;
  const parte = parteDe(ultimo);
  const deAhi = lugares.filter(lugar => parteDe(lugar) === parte);
  if (!enPantalla(parte))
    return parte.matches(ENCIMA)
      ? destinoDe(lugares.filter(lugar => !deAhi.includes(lugar) && sigueAbajoDe(parte, lugar)))
      : loQueSigue(parte);
  const fila = filaDe(ultimo);
  for (const lugar of deAhi.toReversed()) {
    if (lugar !== ultimo && lugar.elemento.matches(SE_ESCRIBE)) continue;
    const mismo = elMismo(lugar);
    if (mismo && (!fila || fila.contains(mismo))) return mismo;
  }
  return (
    (fila && controles(fila).find(seEnfoca)) ??
    parte.querySelector<HTMLElement>(':scope > .hoja, :scope > .plegable-titulo .plegable-boton')
  );
}

/**
 * Regresa el foco a donde iba la persona, o a lo que quedó en su lugar; con una hoja, a donde iba en ella.
 * Contesta si había a dónde.
 */
export function regresarElFoco(hoja?: HTMLElement): boolean {
  const destino = destinoDe(hoja ? rastro.filter(lugar => parteDe(lugar) === hoja) : rastro);
  destino?.focus({ preventScroll: true });
  if (destino === null || document.activeElement !== destino) return false;
  puesto = destino;
  return true;
}

/** Un botón apagado mientras trabaja tiene guardado su lugar, también si su renglón se pinta al acabar. */
function esperarA(boton: HTMLElement): void {
  const vigia = new MutationObserver(() => {
    const trabaja = boton.matches(':disabled') && !boton.closest('[hidden]');
    if (estaSuelto() && boton.isConnected && trabaja) return;
    vigia.disconnect();
    if (estaSuelto()) regresarElFoco();
  });
  const cambia = { subtree: true, childList: true, attributeFilter: ['disabled', 'hidden'] };
  vigia.observe(document.body, cambia);
  document.addEventListener('focusin', () => vigia.disconnect(), { once: true });
}

function alSoltarse(elemento: HTMLElement): void {
  // Quien lo soltó queriendo, o se fue a otra ventana, no ha perdido su lugar.
  if (!estaSuelto() || seEnfoca(elemento)) return;
  if (elemento.isConnected && elemento.matches(':disabled') && enPantalla(elemento))
    esperarA(elemento);
  else if (!regresarElFoco()) entrarA(elemento);
}

/** A quien pasó a una vista nueva, Tab lo lleva a lo primero de ella. */
function entrarA(venia: HTMLElement): void {
  const otra = document.querySelector<HTMLElement>('.vista.activa');
  const deAntes = venia.closest('.vista');
  if (!otra || !deAntes || deAntes === otra) return;
  otra.tabIndex = -1;
  otra.focus({ preventScroll: true });
}

export function montarLugar(): void {
  document.addEventListener('focusout', ({ target, relatedTarget }) => {
    const elemento = target as HTMLElement;
    if (elemento.matches(SE_ENFOCA)) anotar(elemento);
    // A media pintada todavía no está lo que toma su lugar.
    if (!relatedTarget) queueMicrotask(() => alSoltarse(elemento));
  });
  for (const suceso of ['keydown', 'pointerdown'])
    document.addEventListener(
      suceso,
      () => {
        puesto = null;
        espera = false;
      },
      true,
    );
  // Quien abre una hoja se recuerda aunque la ventana no tuviera el foco.
  document.addEventListener(
    'click',
    ({ target }) => {
      espera = true;
      const boton = (target as Element).closest('button');
      if (boton && boton !== document.activeElement) anotar(boton);
    },
    true,
  );
}
