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

/** A donde regresó la última vez que se perdió. */
let regreso: Element | null = null;

/** Sigue donde iba: ahí no se abrió nada. */
export const seLeRegreso = (elemento: Element): boolean => elemento === regreso;

/** Nadie lo tiene, o quedó ahí solo: quien sabe mejor a dónde sigue la persona lo puede llevar. */
export const nadaTieneElFoco = (): boolean => estaSuelto() || document.activeElement === puesto;

/** Lo que se abre sobre lo demás, o en su lugar: al cerrarse se vuelve a donde se estaba. */
const VISTA = '.vista, .despacho';
const ENCIMA = `.hoja-fondo, [popover], [role="menu"], ${VISTA}`;
const PARTES = `${ENCIMA}, section.glass, aside.glass`;

/** La tarjeta, la hoja o la vista donde está. */
export const parteDe = (elemento: Element): Element | null => elemento.closest(PARTES);

/** Lo último que hizo la persona. Lo que recibe el foco sin que ella lo lleve ahí lo abrió donde estaba. */
let hizo: 'tecla' | 'tab' | 'raton' | 'clic' = 'tecla';

/** Lo último que hizo la persona fue picar algo: todavía espera lo que pidió. */
export const picoYEspera = (): boolean => hizo === 'clic';

/** Pasa de un control a otro: nada se abrió ni se cerró por él. */
export const vaConTab = (): boolean => hizo === 'tab';

/** Sigue con el teclado: lo que tiene el foco es donde está mirando. */
export let conTeclado = false;

interface Lugar {
  elemento: HTMLElement;
  rotulo: string;
  /** El nombre de su renglón: hay muchos «Revisar». */
  deQue: string;
  /** Lo que lo contiene, de adentro hacia afuera, y en qué parte de eso está. */
  dentroDe: readonly {
    caja: HTMLElement;
    hijo: HTMLElement;
    indice: number;
    /** Qué número es ahí entre los que dicen lo mismo. */
    orden: number;
  }[];
}

/** Donde estaba el foco antes. */
let ultimo: Lugar | null = null;
/** Desde dónde se abrió cada hoja, cada forma y cada pregunta. */
const seAbrio = new WeakMap<Element, Lugar>();

/** Nada tiene el foco, y la última vez lo tuvo algo de ahí. */
export const loTenia = (caja: Element): boolean =>
  nadaTieneElFoco() && ultimo !== null && caja.contains(ultimo.elemento);

const filas = new WeakSet<Element>();
const relevos = new WeakMap<Element, HTMLElement>();
const siguientes = new WeakMap<Element, HTMLElement>();

/** Un renglón de una lista que se pinta otra vez. */
export const esFila = (fila: Element): void => void filas.add(fila);

/**
 * Un renglón que se va deja en su lugar al que se hizo otra vez, o al que sigue. Si además cambió de lugar
 * en la lista, `sigue` es el que quedó donde él estaba.
 */
export function relevar(fila: Element, relevo: HTMLElement, sigue?: HTMLElement): void {
  relevos.set(fila, relevo);
  if (sigue) siguientes.set(fila, sigue);
}

/** Lo mismo, o lo que está ahora en su lugar. */
function vigente(caja: HTMLElement): HTMLElement | null {
  // Un renglón que regresó pudo relevar al que lo había relevado.
  const pasaron = new Set<HTMLElement>();
  let una: HTMLElement | undefined = caja;
  while (una && !una.isConnected && !pasaron.has(una)) {
    pasaron.add(una);
    una = relevos.get(una);
  }
  return una?.isConnected && enPantalla(una) ? una : null;
}

/** `data-hace`: el que en otro renglón hace lo mismo y lo dice de otro modo. */
const rotuloDe = (elemento: HTMLElement): string =>
  `${elemento.tagName} ${elemento.dataset.hace ?? elemento.ariaLabel ?? elemento.getAttribute('placeholder') ?? elemento.textContent}`;

const nombreDe = (elemento: HTMLElement): string =>
  document.getElementById(elemento.getAttribute('aria-describedby') ?? '')?.textContent ?? '';

const controles = (caja: Element) => [...caja.querySelectorAll<HTMLElement>(SE_ENFOCA)];

const igualesEn = (caja: Element, rotulo: string) =>
  controles(caja).filter(uno => rotuloDe(uno) === rotulo);

/** Lo que decía un botón al llegar a él: mientras trabaja dice otra cosa. */
const decia = new WeakMap<Element, string>();

/** Sólo lee cómo están puestas las cosas: medirlas a media pintada movería la vista. */
function lugarDe(elemento: HTMLElement): Lugar {
  const rotulo = decia.get(elemento) ?? rotuloDe(elemento);
  const todos = controles(elemento.closest(PARTES) ?? document.body);
  const antes = todos
    .slice(0, Math.max(0, todos.indexOf(elemento)))
    .filter(uno => rotuloDe(uno) === rotulo);
  const dentroDe: Lugar['dentroDe'][number][] = [];
  for (let hijo = elemento, caja = hijo.parentElement; caja; hijo = caja, caja = hijo.parentElement)
    dentroDe.push({
      caja,
      hijo,
      indice: [...caja.children].indexOf(hijo),
      orden: antes.filter(uno => caja!.contains(uno)).length,
    });
  return { elemento, rotulo, deQue: nombreDe(elemento), dentroDe };
}

/** El mismo control, aunque se haya hecho otra vez. */
function elMismo({ elemento, rotulo, deQue, dentroDe }: Lugar): HTMLElement | null {
  if (elemento.isConnected) return seEnfoca(elemento) ? elemento : null;
  for (const { caja, orden } of dentroDe) {
    const viva = vigente(caja);
    if (!viva) continue;
    const todos = igualesEn(viva, rotulo);
    const suyos = todos.filter(uno => deQue !== '' && nombreDe(uno) === deQue);
    const iguales = suyos.length > 0 ? suyos : todos;
    return iguales.slice(0, orden + 1).findLast(seEnfoca) ?? iguales.find(seEnfoca) ?? null;
  }
  return null;
}

const suCaja = ({ dentroDe }: Lugar, cual: string) =>
  dentroDe.find(({ caja }) => caja.matches(cual))?.caja ?? null;

/** Desde dónde se abrió lo que ya no se ve, empezando por lo de más afuera. */
function quienLoAbrio({ dentroDe }: Lugar): Lugar | null {
  const abierta = dentroDe.findLast(({ caja }) => seAbrio.has(caja) && !vigente(caja))?.caja;
  if (!abierta) return null;
  const desde = seAbrio.get(abierta)!;
  // De una vista sólo se regresa a la de antes: después de varias, la que se ve es nueva.
  const deAntes = abierta.matches(VISTA) ? suCaja(desde, VISTA) : null;
  return deAntes && !vigente(deAntes) ? null : desde;
}

/** Lo mismo en el renglón que quedó donde estaba el suyo: lo que se hizo lo mandó a otra parte de la lista. */
function enElQueSigue(lugar: Lugar): Lugar | null {
  const suya = lugar.dentroDe.findIndex(({ caja }) => !caja.isConnected && siguientes.has(caja));
  if (suya < 0) return null;
  const { caja, ...donde } = lugar.dentroDe[suya]!;
  const dentroDe = [{ ...donde, caja: siguientes.get(caja)!, orden: 0 }];
  return { ...lugar, deQue: '', dentroDe: [...dentroDe, ...lugar.dentroDe.slice(suya + 1)] };
}

const quienAbre = ({ id }: HTMLElement) =>
  id ? document.querySelector<HTMLElement>(`button[aria-controls="${id}"]`) : null;

/** Lo que ocupa su lugar en lo que quedó: lo que sigue y, si ya no hay nada, lo de antes. */
function enSuLugar({ deQue, dentroDe }: Lugar): HTMLElement | null {
  for (const { caja, hijo, indice } of dentroDe) {
    const viva = vigente(caja);
    if (!viva && caja.matches(ENCIMA)) return null;
    // Se cerró o ya no cupo: lo que sigue es el botón que la vuelve a abrir.
    const abre = !viva && caja.isConnected && quienAbre(caja);
    if (abre && seEnfoca(abre)) return abre;
    if (!viva) continue;
    const parte = viva.closest(PARTES);
    const titulo = parte?.querySelector<HTMLElement>(
      ':scope > .hoja, :scope > .plegable-titulo .plegable-boton',
    );
    // Era el último de su lista.
    if (titulo && filas.has(hijo) && !vigente(hijo)) return titulo;
    const aqui = hijo.parentElement === viva ? hijo : viva.children[indice];
    const sigue = (uno: HTMLElement) =>
      aqui?.contains(uno) ||
      aqui?.compareDocumentPosition(uno) === Node.DOCUMENT_POSITION_FOLLOWING;
    const todos = controles(viva).filter(uno => !uno.matches(SE_ESCRIBE));
    const cual =
      // Su renglón se hizo otra vez con toda su lista.
      todos.findLast(uno => deQue !== '' && nombreDe(uno) === deQue && seEnfoca(uno)) ??
      todos.find(uno => sigue(uno) && seEnfoca(uno)) ??
      todos.findLast(seEnfoca);
    if (cual) return cual;
    if (titulo && viva === parte) return titulo;
  }
  return null;
}

/** A dónde vuelve quien estaba ahí. */
function destinoDe(lugar: Lugar | null, pasados: readonly Lugar[] = []): HTMLElement | null {
  if (!lugar || pasados.includes(lugar)) return null;
  const van = [...pasados, lugar];
  return (
    elMismo(lugar) ??
    destinoDe(quienLoAbrio(lugar), van) ??
    destinoDe(enElQueSigue(lugar), van) ??
    enSuLugar(lugar)
  );
}

/** Con su renglón: un «Hacer» suelto no dice de qué papel es. */
export function traerConSuFila(suyo: HTMLElement): void {
  const como = { block: 'nearest', behavior: 'instant' } as const;
  let fila: HTMLElement | null = suyo;
  while (fila && !filas.has(fila)) fila = fila.parentElement;
  fila?.scrollIntoView(como);
  suyo.scrollIntoView(como);
}

let regresando = false;

/**
 * Regresa el foco a donde iba la persona, o a lo que quedó en su lugar; con una hoja, sólo si es en ella.
 * Contesta si había a dónde.
 */
export function regresarElFoco(hoja?: HTMLElement): boolean {
  if (!nadaTieneElFoco()) ultimo = lugarDe(document.activeElement as HTMLElement);
  const destino = destinoDe(ultimo);
  if (!destino || hoja?.contains(destino) === false) return false;
  regresando = true;
  destino.focus({ preventScroll: true });
  regresando = false;
  if (document.activeElement !== destino) return false;
  if (conTeclado) traerConSuFila(destino);
  puesto = regreso = destino;
  return true;
}

/**
 * Lo que se había abierto desde ella ahora la abre a ella, como «Buscar» al llevar a la misma hoja de donde se buscó: queda
 * como abierto por quien la abrió. Si no, se esperarían una a otra, y al cerrarlas no habría a dónde regresar.
 */
function sacarDelCamino(hoja: Element, desde: Lugar): void {
  const antes = seAbrio.get(hoja);
  const pasados = new Set<Element>();
  for (let lugar: Lugar | undefined = desde; lugar; ) {
    const caja = suCaja(lugar, ENCIMA);
    if (!caja || pasados.has(caja)) return;
    pasados.add(caja);
    lugar = seAbrio.get(caja);
    if (!lugar?.dentroDe.some(una => una.caja === hoja)) continue;
    if (antes) seAbrio.set(caja, antes);
    else seAbrio.delete(caja);
    return;
  }
}

/** Anota desde dónde se abrió lo que acaba de recibir el foco. */
function entrar(a: HTMLElement): void {
  decia.set(a, rotuloDe(a));
  if (!ultimo || regresando || hizo === 'raton') return;
  const desde = ultimo;
  // Quien abrió una forma puede haberse ido al abrirla: cuenta dónde estaba.
  const estaba = (caja: Element) =>
    caja === desde.elemento || desde.dentroDe.some(una => una.caja === caja);
  const encima = a.closest(ENCIMA);
  if (encima && !estaba(encima)) {
    // A una vista se vuelve con Tab desde la barra de arriba: no es de donde se venía.
    if (hizo === 'tab' && encima.matches(VISTA)) return;
    sacarDelCamino(encima, desde);
    seAbrio.set(encima, desde);
    return;
  }
  if (hizo === 'tab' || a.closest(PARTES) !== suCaja(desde, PARTES)) return;
  // Pasar de un renglón a otro no es abrirlo.
  for (
    let caja: Element | null = a;
    caja && !estaba(caja) && !filas.has(caja);
    caja = caja.parentElement
  )
    seAbrio.set(caja, desde);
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
  // Quien lo soltó queriendo, o se fue a otra ventana, no ha perdido su lugar; en una vista entera, no lo tenía.
  if (!estaSuelto() || seEnfoca(elemento) || elemento.matches(VISTA)) return;
  if (elemento.isConnected && elemento.matches(':disabled') && enPantalla(elemento))
    esperarA(elemento);
  else if (!regresarElFoco()) entrarA(elemento);
}

/** Lo que había ahí es otra cosa, aunque se llame igual: quien estaba en ella ya no tiene a qué regresar. */
export function olvidarLoDe(caja: HTMLElement): void {
  if (caja.contains(document.activeElement)) (document.activeElement as HTMLElement).blur();
  if (ultimo?.dentroDe.some(una => una.caja === caja)) ultimo = null;
}

/** A quien pasó a una vista nueva, Tab lo lleva a lo primero de ella. */
function entrarA(venia: HTMLElement): void {
  const otra = document.querySelector<HTMLElement>('.vista.activa');
  const deAntes = venia.closest(VISTA);
  if (!otra || !deAntes || enPantalla(deAntes)) return;
  otra.tabIndex = -1;
  otra.focus({ preventScroll: true });
  // Un clic en un texto se quedaría en ella, y las teclas ya no moverían lo que se lee.
  const soltar = () => otra.removeAttribute('tabindex');
  document.addEventListener('pointerdown', soltar, { capture: true, once: true });
}

let picaSola = false;

/** Lo que la página pica por la persona, como «Abrir todo», no cambia dónde estaba ella. */
export function picarTodos(botones: Iterable<HTMLElement>): void {
  picaSola = true;
  try {
    for (const boton of botones) boton.click();
  } finally {
    picaSola = false;
  }
}

export function montarLugar(): void {
  document.addEventListener('focusout', ({ target, relatedTarget }) => {
    const elemento = target as HTMLElement;
    // Donde quedó solo no lo escogió la persona: sigue contando de dónde venía.
    if (elemento.matches(SE_ENFOCA) && elemento !== puesto) ultimo = lugarDe(elemento);
    // A media pintada todavía no está lo que toma su lugar.
    if (!relatedTarget) queueMicrotask(() => alSoltarse(elemento));
  });
  document.addEventListener('focusin', ({ target }) => {
    entrar(target as HTMLElement);
    // También lo recibe al regresar a la ventana: quien ya iba leyendo con la rueda sigue donde iba.
    if (hizo === 'tab' && conTeclado && !regresando) traerConSuFila(target as HTMLElement);
  });
  const hace = (suceso: string, que: (dicho: Event) => typeof hizo) =>
    document.addEventListener(
      suceso,
      dicho => {
        puesto = null;
        hizo = que(dicho);
        conTeclado = suceso === 'keydown';
      },
      true,
    );
  hace('keydown', dicho => ((dicho as KeyboardEvent).key === 'Tab' ? 'tab' : 'tecla'));
  hace('pointerdown', () => 'raton');
  document.addEventListener(
    'wheel',
    () => {
      conTeclado = false;
    },
    { passive: true },
  );
  // Quien abre una hoja se recuerda aunque la ventana no tuviera el foco.
  document.addEventListener(
    'click',
    ({ target }) => {
      hizo = 'clic';
      const boton = (target as Element).closest('button');
      if (boton && boton !== document.activeElement && !picaSola) ultimo = lugarDe(boton);
    },
    true,
  );
}
