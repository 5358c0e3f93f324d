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
export const yaSeTrajo = (elemento: Element): boolean =>
  elemento.dispatchEvent(new Event(TRAIDO, { bubbles: true }));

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
