// Lo que una pregunta dice antes de actuar, y de dónde salen sus cifras.

export interface Renglon {
  etiqueta: string;
  texto: string;
}

/** La pregunta que un botón hace antes de actuar, como la muestra la página. */
export interface ActionQuestion {
  pregunta: string;
  texto: string;
  /** Lo que se acepta, si son varias cosas: cada una en su renglón. */
  cosas?: readonly string[];
  /** El botón se llama como la acción, nunca un «sí» a secas. */
  boton: string;
  /** Quita, cancela o no tiene vuelta atrás: se pregunta en rojo. */
  peligro?: boolean;
  renglones?: readonly Renglon[];
  /** El botón que no hace nada, cuando no es «Cancelar». */
  no?: string;
}

/** Lo que se sabe de una acción antes de armar su pregunta. */
export interface Accion {
  pregunta: string;
  boton: string;
  texto: string;
  cosas?: readonly string[];
  /** La hace el asistente: recibe un mensaje y gasta del límite de Claude de la persona. */
  asistente?: boolean;
  gasta?: string;
  vuelta?: string;
  peligro?: boolean;
}

/** Lo que gasta y tarda un papel o una acción. */
export interface CostEstimate {
  texto: string;
  medido: boolean;
  aprox: boolean;
  /** Puntos de la semana de Claude y de la ventana de 5 horas, o null si no se saben. */
  pct: number | null;
  cinco: number | null;
}

/** Lo que queda del límite antes de la reserva de la persona, en puntos. */
export interface LimitLeft {
  semana: number | null;
  cinco: number | null;
  renuevaSemana: string | null;
  renuevaCinco: string | null;
}

export interface Gasto {
  semanal?: { pct?: number | null } | null;
  cinco?: { pct?: number | null } | null;
}

/** El renglón de un papel en el tablero; sus cifras van por esfuerzo («max» o «medium»). */
export interface PapelDelTablero {
  esfuerzo?: string | null;
  minutos?: Record<string, number>;
  gasto?: Record<string, Gasto>;
}

/** De dónde sale una cifra aproximada: las otras auditorías del despacho o las de referencia. */
export interface FuentesAproximadas {
  despacho?: Omit<PapelDelTablero, 'esfuerzo'> | null;
  referencia?: { minutos?: Record<string, number>; max?: Gasto; medium?: Gasto } | null;
}
