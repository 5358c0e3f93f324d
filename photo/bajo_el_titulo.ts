// Dónde cae lo que se trae a la vista: debajo del título pegado de su sección, no detrás.
import type { Corrida } from './escena.ts';

export interface Cae {
  /** Cuánto de su principio queda debajo del título. */
  tapa: number;
  /** Lo que hay entre los dos. */
  aire: number;
  pegado: boolean;
  larga: boolean;
}

export const tapaElTitulo = ({ js }: Pick<Corrida, 'js'>, selector: string): Promise<Cae | null> =>
  js(donde => {
    const elemento = document.querySelector(donde);
    const seccion = elemento?.closest('.plegable');
    const titulo = seccion?.querySelector('.plegable-titulo');
    if (!elemento?.checkVisibility() || !seccion || !titulo) return null;
    const aire = elemento.getBoundingClientRect().top - titulo.getBoundingClientRect().bottom;
    return {
      tapa: Math.max(0, Math.round(-aire)),
      aire: Math.round(aire),
      pegado: titulo.matches('.pegado'),
      larga: seccion.matches('.larga'),
    };
  }, selector);

export const caeBien = (cae: Cae | null): boolean => cae?.tapa === 0 && cae.aire <= 20;

/** El aire entre el título de su sección y lo primero que hay en ella: una pastilla, o la punta de las letras. */
export const aireDelTitulo = ({ js }: Pick<Corrida, 'js'>, selector: string): Promise<number> =>
  js(donde => {
    const primero = document.querySelector(donde)!;
    const titulo = primero.closest('.plegable')!.querySelector('.plegable-boton')!;
    const desde = titulo.getBoundingClientRect().bottom;
    if (primero.matches('.chip')) return primero.getBoundingClientRect().top - desde;
    const lienzo = document.createElement('canvas').getContext('2d')!;
    lienzo.font = getComputedStyle(primero).font;
    const letra = lienzo.measureText('L');
    const tramo = document.createRange();
    tramo.selectNodeContents(primero);
    const hueco = letra.fontBoundingBoxAscent - letra.actualBoundingBoxAscent;
    return tramo.getClientRects()[0]!.top + hueco - desde;
  }, selector);
