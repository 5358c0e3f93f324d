// Las cuentas de lo que no cabe en la pantalla: cuándo algo es largo, a dónde lleva cada salto y
// cuándo un título está pegado arriba. Sólo números, en pixeles de la ventana.

export const PANTALLAS = 2;
export const AIRE_ARRIBA = 6;
export const AIRE_ABAJO = 16;
const MARGEN_BLOQUE = 120;

export interface Orillas {
  arriba: boolean;
  abajo: boolean;
}

/** Lo que va de una orilla a la otra, en la ventana. */
export interface Tramo {
  top: number;
  bottom: number;
}

const noMenosDeCero = (desplazado: number) => Math.max(0, Math.round(desplazado));

/** Una sección, o el cuerpo de una hoja, que pasa de dos veces lo que se ve. */
export const esLarga = (alto: number, visible: number): boolean =>
  visible > 0 && alto > PANTALLAS * visible;

export const ibaPegado = (topSeccion: number, topPanel: number): boolean => topSeccion < topPanel;

/** A dónde se desplaza el panel para que la sección empiece arriba. */
export const alInicio = (topSeccion: number, topPanel: number, desplazado: number): number =>
  noMenosDeCero(desplazado + (topSeccion - topPanel) - AIRE_ARRIBA);

/** A dónde se desplaza el panel para que la sección termine abajo. */
export const alFinal = (finSeccion: number, finPanel: number, desplazado: number): number =>
  noMenosDeCero(desplazado + (finSeccion - finPanel) + AIRE_ABAJO);

export const estaPegado = (
  seCruza: boolean,
  proporcion: number,
  topTitulo: number,
  topPanel: number,
): boolean => seCruza && proporcion < 1 && topTitulo <= topPanel;

export const enLaOrilla = (desplazado: number, alto: number, visible: number): Orillas => ({
  arriba: desplazado <= 1,
  abajo: desplazado + visible >= alto - 1,
});

/** Si un salto de la sección ya no movería nada, ni siquiera hasta donde el panel alcanza. */
export function seccionEnLaOrilla(
  seccion: Tramo,
  panel: Tramo,
  desplazado: number,
  tope: number,
): Orillas {
  const yaEsta = (destino: number) => Math.abs(Math.min(tope, destino) - desplazado) <= 1;
  return {
    arriba: yaEsta(alInicio(seccion.top, panel.top, desplazado)),
    abajo: yaEsta(alFinal(seccion.bottom, panel.bottom, desplazado)),
  };
}

export const seVeElBloque = (bloque: Tramo, panel: Tramo, margen = MARGEN_BLOQUE): boolean =>
  bloque.top < panel.bottom - margen && bloque.bottom > panel.top + margen;

/** Qué tan adentro del bloque va la vista, o null si su orilla no lo cruza. */
export const lugarEnBloque = (bloque: Tramo, topPanel: number): number | null =>
  bloque.top < topPanel && topPanel < bloque.bottom ? Math.round(topPanel - bloque.top) : null;

/** A dónde se desplaza el panel para volver a ese lugar, o al inicio bajo el título pegado. */
export const alBloque = (
  topBloque: number,
  topPanel: number,
  desplazado: number,
  lugar: number | null,
  altoTitulo = 0,
): number =>
  noMenosDeCero(desplazado + (topBloque - topPanel) + (lugar ?? -altoTitulo - AIRE_ARRIBA));

/** Si un clic en lo ya abierto regresa a su lugar (o si el lugar ya está a la vista). */
export const regresaAlBloque = (
  bloque: Tramo,
  panel: Tramo,
  lugar: number | null,
  margen = MARGEN_BLOQUE,
): boolean =>
  !seVeElBloque(bloque, panel, margen) ||
  (lugar !== null && bloque.top + lugar > panel.bottom - margen);
