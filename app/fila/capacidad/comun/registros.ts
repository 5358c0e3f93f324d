// Lo que el equipo puede hacer, como lo contesta el programa de la capacidad.

export interface Persona {
  nombre?: string;
  /** Es quien usa esta compu. */
  yo?: boolean;
  plan_nombre?: string;
  /** `supuesto`: el más chico de su familia, porque nadie ha escogido. */
  de?: string;
  medido?: boolean;
  hace_papeles?: boolean;
}

/** Lo que falta de una visita. */
export interface GrupoDePapeles {
  visita?: string | null;
  corridas: number;
  /** De una preparación: lo que tardó la medida. */
  minutos?: number | null;
  desde?: string;
  hasta?: string;
  /** De qué es esa fecha. */
  hasta_que?: string;
  termina?: string;
  /** Falta si no tiene fecha. */
  alcanza?: boolean;
  falta_papeles?: number;
  espera?: number;
  por_instruir?: number;
}

export interface AuditoriaQueFalta {
  empresa?: string;
  ejercicio?: string | number;
  mia?: boolean;
  trabajo?: string;
  revisiones?: { papeles?: number; minutos?: number | null; medido?: boolean };
  grupos: readonly GrupoDePapeles[];
}

export interface Opcion {
  que: string;
  papeles_por_semana?: number;
  cuantas?: number;
  yo?: boolean;
  persona?: string;
  de?: string;
  a?: string | null;
  alcanza?: boolean;
  cual?: string;
  fundamento?: string;
  papeles?: number;
}

export interface Falta {
  empresa?: string;
  ejercicio?: string | number;
  mia?: boolean;
  visita?: string | null;
  para?: string;
  fecha: string;
  falta_papeles: number;
  opciones?: readonly Opcion[];
}

export interface CapacityAnswer {
  error?: string;
  hoy?: string;
  /** `compu`: sólo lo de ésta. */
  modo?: string;
  /** Alguna entra con una clave de API. */
  sin_limite?: boolean;
  /** Depende del tamaño de su plan, y la persona no ha dicho cuál es. */
  sin_elegir?: boolean;
  papeles_por_semana?: number;
  personas?: readonly Persona[];
  auditorias?: readonly AuditoriaQueFalta[];
  meses?: readonly {
    mes: string;
    caben: number;
    se_usan: number;
    caben_papeles: number;
    se_usan_papeles: number;
  }[];
  /** La más próxima primero. */
  faltas?: readonly Falta[];
  estimado?: boolean;
  rutina?: { texto: string; por_vuelta?: number } | null;
  preparaciones?: readonly { empresa?: string; medida?: boolean; minutos?: number | null }[];
  cambio_de_limites?: { texto: string } | null;
  /** De quién son las auditorías de esta compu que no se pudieron leer: lo que les falta no va aquí. */
  sin_leer?: readonly string[];
}
