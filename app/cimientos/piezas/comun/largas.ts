// Las cuentas de lo que no cabe en la pantalla: cuándo algo es largo, a dónde lleva cada salto y
// cuándo un título está pegado arriba. Sólo números, en pixeles de la ventana.

export const PANTALLAS = 2;
export const AIRE_ARRIBA = 6;
export const AIRE_ABAJO = 16;
const MARGEN_BLOQUE = 120;

interface Panel {
  panelArriba: number;
  panelAbajo: number;
  /** Cuánto lleva desplazado el panel. */
  scrollTop: number;
}

interface Seccion {
  seccionArriba: number;
  seccionAbajo: number;
}

interface Bloque {
  bloqueArriba: number;
  bloqueAbajo: number;
  /** Qué tan adentro del bloque iba la persona, si se sabe. */
  lugar: number | null;
}

/** A cuál de las dos orillas ya se llegó. */
export interface Orillas {
  arriba: boolean;
  abajo: boolean;
}

const noMenosDeCero = (desplazado: number) => Math.max(0, Math.round(desplazado));

/** Una sección, o el cuerpo de una hoja, que pasa de dos veces lo que se ve. */
export const esLarga = (alto: number, visible: number): boolean =>
  visible > 0 && alto > PANTALLAS * visible;

export const ibaPegado = (seccionArriba: number, panelArriba: number): boolean =>
  seccionArriba < panelArriba;

/** A dónde se desplaza el panel para que la sección empiece arriba. */
export const alInicio = (
  m: Pick<Seccion & Panel, 'seccionArriba' | 'panelArriba' | 'scrollTop'>,
): number => noMenosDeCero(m.scrollTop + (m.seccionArriba - m.panelArriba) - AIRE_ARRIBA);

/** A dónde se desplaza el panel para que la sección termine abajo. */
export const alFinal = (
  m: Pick<Seccion & Panel, 'seccionAbajo' | 'panelAbajo' | 'scrollTop'>,
): number => noMenosDeCero(m.scrollTop + (m.seccionAbajo - m.panelAbajo) + AIRE_ABAJO);

/** Un título pegado queda cortado por la orilla de arriba del panel. */
export const estaPegado = (m: {
  seCruza: boolean;
  proporcion: number;
  tituloArriba: number;
  panelArriba: number;
}): boolean => m.seCruza && m.proporcion < 1 && m.tituloArriba <= m.panelArriba;

export const enLaOrilla = (scrollTop: number, alto: number, visible: number): Orillas => ({
  arriba: scrollTop <= 1,
  abajo: scrollTop + visible >= alto - 1,
});

/** Si un salto de la sección ya no movería nada, ni siquiera hasta donde el panel alcanza. */
export function seccionEnLaOrilla(m: Seccion & Panel & { scrollMaximo: number }): Orillas {
  const yaEsta = (destino: number) =>
    Math.abs(Math.min(m.scrollMaximo, destino) - m.scrollTop) <= 1;
  return { arriba: yaEsta(alInicio(m)), abajo: yaEsta(alFinal(m)) };
}

type EnPanel = Omit<Bloque, 'lugar'> & Omit<Panel, 'scrollTop'>;

export const seVeElBloque = (m: EnPanel, margen = MARGEN_BLOQUE): boolean =>
  m.bloqueArriba < m.panelAbajo - margen && m.bloqueAbajo > m.panelArriba + margen;

/** Qué tan adentro del bloque va la vista, o null si su orilla no lo cruza. */
export const lugarEnBloque = (m: Omit<EnPanel, 'panelAbajo'>): number | null =>
  m.bloqueArriba < m.panelArriba && m.panelArriba < m.bloqueAbajo
    ? Math.round(m.panelArriba - m.bloqueArriba)
    : null;

/** A dónde se desplaza el panel para volver a ese lugar, o al inicio bajo el título pegado. */
export const alBloque = (
  m: Omit<Bloque, 'bloqueAbajo'> & Omit<Panel, 'panelAbajo'> & { tituloAlto?: number },
): number =>
  noMenosDeCero(
    m.scrollTop +
      (m.bloqueArriba - m.panelArriba) +
      (m.lugar ?? -(m.tituloAlto ?? 0) - AIRE_ARRIBA),
  );

/** Si un clic en lo ya abierto regresa a su lugar, o si ese lugar ya está a la vista. */
export const regresaAlBloque = (
  m: EnPanel & Pick<Bloque, 'lugar'>,
  margen = MARGEN_BLOQUE,
): boolean =>
  !seVeElBloque(m, margen) ||
  (m.lugar !== null && m.bloqueArriba + m.lugar > m.panelAbajo - margen);
