// Lo que el plugin lleva de una auditoría: sus rubros, sus papeles y las corridas que los hacen.
import { sinAcentos } from '../../texto/comun/orden.ts';

export type EstadoDePapel =
  | 'pendiente'
  | 'espera'
  | 'por_instruir'
  | 'en_fila'
  | 'elaborando'
  | 'calificando'
  | 'por_calificar'
  | 'por_corregir'
  | 'listo'
  | 'revisado'
  // Los que siguen no los guarda nadie: son como se cuenta y se lee uno que no se empezó (`comoVa`).
  | 'para_la_final'
  | 'sin_hacer';

export interface Rubro {
  clave: string;
  nombre: string;
}

/** Un archivo que parece ser lo que un papel espera: sólo se vio su nombre. */
export interface LoQueParece {
  archivo: string;
  ruta: string;
  /** En qué carpeta está, en palabras. */
  de: string;
  /** Cuántos más se parecen. */
  mas: number;
  en_copia: boolean;
  deOtra?: boolean;
}

/** Quién lo aprobó, y lo que dejó dicho. */
interface Firma {
  quien?: string;
  a_distancia?: boolean;
  [otra: string]: unknown;
}

export interface Papel {
  rubro: string;
  nombre: string;
  estado: EstadoDePapel;
  /** La última corrida que lo hizo. */
  corrida?: string;
  /** Desde cuándo está así. */
  desde?: string;
  /** Cuándo se revisó al último lo que alguien pidió de él, si se quedó como estaba. */
  mirado?: string;
  nota?: string;
  /** Cómo se llama esa nota, si alguien hace algo distinto con ella. */
  nota_por?: 'gastaba' | 'no_termino' | 'sigue_igual';
  /** Lo que se planeó hacerle. */
  procedimientos?: readonly string[];
  /** Lo que termina su espera, y lo que ya se vio que no es. */
  cierra?: string;
  no_es?: unknown;
  llego?: { archivo: string };
  parece?: LoQueParece;
  /** Lo que encontró su revisión. */
  corregir?: { n?: number; que?: string; celdas?: string; pendientes?: string[] }[];
  /** La corrida de la que sale la corrección. */
  corregir_desde?: string;
  /** Lo que cambió al corregirlo. */
  corregido?: { sin_cambios?: boolean; [otra: string]: unknown };
  /** Lo que tiene que pasar antes de que se haga. */
  detenido?: { que?: string };
  primera_firma?: Firma;
  /** Alguien lo cambió después de que se aprobó: se aprueba otra vez. */
  cambio_aprobado?: true;
  /** Está aprobado, y ahora no se sabe si sigue como se aprobó. */
  sin_comprobar?: true;
  aprobacion?: Firma;
  /** Alguien lo pidió desde una copia, y todavía no está. */
  pedido_distancia?: { persona_id?: string | null; quien?: string | null; fecha?: string };
  /** Se entregó alguna vez. Sólo se dice con el legajo cerrado. */
  se_entrego?: true;
  /** Vino en el alcance y lo hace esa otra compu. */
  de_otra?: string;
  /** También se hizo en ésta, y el equipo se quedó con el de la otra: cómo iba, si se sabe. */
  hecho_aqui?: true | Partial<Papel>;
  /** En una copia: quién más lo hizo en su compu, mientras el equipo no escoja uno. */
  tambien?: readonly { quien: string | null; estado: EstadoDePapel }[];
}

export const tambienLoHizoOtro = (quien: string, estado: string): string =>
  `También lo hizo ${quien}${estado === 'revisado' ? ' y ya se aprobó' : ''}.`;

/** En una copia: ninguno se aprueba hasta que el equipo escoja uno, y ahí no se escoge. */
export const faltaQueEscojan = ({ estado, tambien = [] }: Papel): boolean =>
  estado !== 'revisado' && tambien.length > 0 && tambien.every(otro => otro.estado !== 'revisado');
export const SE_ESCOGE_ANTES =
  'Antes de aprobarlo, el equipo escoge, en una de sus compus, con cuál se queda.';

/**
 * Está terminado y falta que lo apruebe esta persona: el que ya aprobó el encargado sólo espera al socio, y `firma` dice
 * si lo es.
 */
export const leTocaAprobar = ({ estado, primera_firma }: Papel, firma: boolean): boolean =>
  estado === 'listo' && (firma || !primera_firma);

/** La misma en todas las compus de una auditoría (`plugin/equipo/llaves.py`). */
export const llavePapel = (rubro: unknown, nombre: string | null | undefined): string =>
  `${rubro}|${sinAcentos(nombre).trim()}`;

const VALE = ['listo', 'revisado'];
/**
 * De uno que hicieron dos compus vale el que ya se aprobó; si ninguno, el terminado, y luego el que cambió al último. Lo mismo
 * dice `cuanto_vale` (`plugin/equipo/entre_compus/papeles.py`).
 */
export function valeMas(uno: CualVale, otro: CualVale): boolean {
  const mas = VALE.indexOf(uno.estado) - VALE.indexOf(otro.estado);
  return mas === 0 ? (uno.desde ?? '') > (otro.desde ?? '') : mas > 0;
}
interface CualVale {
  estado: string;
  desde?: string | undefined;
}

export interface PausaDePreparacion {
  /** `limite` si la puso la reserva de la persona. */
  por: string;
  desde?: string;
  /** Cuándo sigue sola, en segundos. */
  sigue?: number;
}

export interface Preparacion {
  estado?: 'pendiente' | 'en_curso' | 'lista';
  nota?: string;
  inicio?: string;
  desde?: string;
  tardo_min?: number;
  pausa?: PausaDePreparacion;
}

export interface Avance {
  rubros: Rubro[];
  papeles: Papel[];
  preparacion?: Preparacion;
  visitas?: Record<string, unknown>;
  legajo?: { cerrado?: string; [otra: string]: unknown };
  /** De los que hicieron dos compus, con cuál se quedó el equipo. */
  se_queda?: Record<string, { rubro: string; nombre: string; compu: string; de: string }>;
  [otra: string]: unknown;
}

/** Una corrida: un papel que se hace, espera su turno o ya acabó. */
export interface Corrida {
  id: string;
  rubro?: string;
  papel?: string;
  ejercicio?: string;
  estado: string;
  pid?: number;
  inicio?: string;
  fin?: string;
  en_fila_desde?: string;
  /** Lo acaba de pedir la persona: es el que sigue. */
  a_mano?: boolean;
  /** Cuándo se pidió; si se cortó y volvió a la fila, conserva su lugar. */
  desde?: string;
  espera?: string;
  espera_tipo?: string;
  esfuerzo?: string;
  esfuerzo_pedido?: string;
  [otra: string]: unknown;
}
