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
      ...{ tapa: Math.max(0, Math.round(-aire)), aire: Math.round(aire) },
      pegado: titulo.matches('.pegado'),
      larga: seccion.matches('.larga'),
    };
  }, selector);

export const caeBien = (cae: Cae | null): boolean => cae?.tapa === 0 && cae.aire <= 20;
