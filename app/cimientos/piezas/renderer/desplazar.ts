// Qué parte de la página se desplaza, y cómo volver a dejar un botón donde la persona lo picó.

const MAS_ARRIBA = 40;

/** El elemento, o el primero de los que lo contienen, que se desplaza hacia abajo. */
export function zonaQueDesplaza(elemento: Element | null): Element | null {
  let zona = elemento;
  for (let i = 0; zona && i < MAS_ARRIBA; i++, zona = zona.parentElement)
    if (/auto|scroll/.test(getComputedStyle(zona).overflowY)) return zona;
  return null;
}

/** Desplaza en el acto, aunque los estilos pidan hacerlo suave. */
export const desplazarA = (zona: Element, top: number): void =>
  zona.scrollTo({ top, behavior: 'instant' });

/** Lo que queda lejos se acerca de un salto, y sólo el final se desliza: pasar por todo marea. */
export function acercar(zona: Element, faltan: number, como: ScrollBehavior): void {
  const alto = zona.clientHeight;
  if (como === 'smooth' && Math.abs(faltan) > 2 * alto)
    desplazarA(zona, zona.scrollTop + faltan - Math.sign(faltan) * 0.6 * alto);
}

/** Se le quiso enseñar a la persona: quien guarda por dónde va esa zona sabe que ahora va aquí. */
export const TRAIDO = 'traido';
export function yaSeTrajo(elemento: Element): void {
  const zona = zonaQueDesplaza(elemento);
  if (zona) leidos.delete(zona);
  elemento.dispatchEvent(new Event(TRAIDO, { bubbles: true }));
}

/** Lo pone a la vista en el acto, y ahí se queda aunque su zona cambie de tamaño en ese momento. */
export function traer(elemento: Element, block: ScrollLogicalPosition = 'nearest'): void {
  elemento.scrollIntoView({ block, behavior: 'instant' });
  yaSeTrajo(elemento);
}

export interface LugarEnPantalla {
  caja: Element;
  /** De la orilla de arriba de la caja al botón. */
  distancia: number;
}

const distanciaA = (caja: Element, boton: Element) =>
  boton.getBoundingClientRect().top - caja.getBoundingClientRect().top;

export function lugarDe(boton: Element): LugarEnPantalla | null {
  const caja = zonaQueDesplaza(boton.parentElement);
  return caja && { caja, distancia: distanciaA(caja, boton) };
}

export function regresarA(boton: Element, lugar?: LugarEnPantalla | null): void {
  if (lugar?.caja.isConnected)
    desplazarA(lugar.caja, lugar.caja.scrollTop + distanciaA(lugar.caja, boton) - lugar.distancia);
  else boton.scrollIntoView({ block: 'nearest', behavior: 'instant' });
}

/** Lo primero que se ve de lo que una zona desplaza; los títulos pegados no se mueven con ella. */
function primeroALaVista(zona: Element): Element {
  const { top } = zona.getBoundingClientRect();
  const seVe = (hijo: Element) => {
    const caja = hijo.getBoundingClientRect();
    return caja.height > 0 && caja.bottom > top && getComputedStyle(hijo).position !== 'sticky';
  };
  let primero = zona;
  for (let hijo: Element | undefined = zona; hijo; hijo = [...hijo.children].find(seVe))
    primero = hijo;
  return primero;
}

const leidos = new WeakMap<Element, { tamano: string; el: Element; distancia: number }>();

/** Recuerda qué se lee en una zona y, si desde la última vez cambió el tamaño de la letra o de toda la aplicación, ahí
    regresa: el navegador sólo conserva el lugar cuando cambia el de la ventana. */
export function seguirLeyendo(zona: Element): void {
  const tamano = `${devicePixelRatio} ${document.documentElement.style.getPropertyValue('--letra')}`;
  const leido = leidos.get(zona);
  leidos.delete(zona);
  // Escondida, o hasta arriba, no hay lugar que cuidar.
  if (!zona.clientHeight || !zona.scrollTop) return;
  if (leido && leido.tamano !== tamano && zona.contains(leido.el))
    regresarA(leido.el, { caja: zona, distancia: leido.distancia });
  const el = primeroALaVista(zona);
  leidos.set(zona, { tamano, el, distancia: distanciaA(zona, el) });
}
