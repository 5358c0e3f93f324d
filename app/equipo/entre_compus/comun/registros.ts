// Lo que las compus de una auditoría se dejan unas a otras, como lo junta el plugin (`plugin/equipo/espera.py`).
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';

export interface DeQuien {
  compu: string;
  persona?: string | null;
  nombre_compu?: string | null;
  /** La de la misma persona que ésta. */
  tuya?: true;
}

/** Lo último que alguien le contestó a algo de otra compu, y en qué va. */
export interface Respondida {
  rid: string;
  quien?: string | null;
  fecha: string;
  eleccion: string;
  texto?: string;
  /** Se mandó desde esta compu. */
  mia?: boolean;
  /** Se contestó sin conexión con la nube, que todavía no sabe de quién es: mientras, no se aplica. */
  sin_nube?: boolean;
  estado: 'por_aplicar' | 'aplicada' | 'no_aplicada';
  razon?: string | null;
  aplicada?: string | null;
}

export interface Contestada {
  texto?: string;
  quien?: string | null;
  fecha?: string;
  eleccion?: string;
}

export interface Pasada {
  a?: DeQuien | null;
  por?: string | null;
  fecha?: string;
}

interface Fundamento {
  cita?: string;
  por_que?: string;
  verificado?: boolean;
}

/** A quien escribió se le contesta en el mismo pendiente. */
export interface Escrito {
  decision: string;
  texto?: string;
  quien?: string;
  fecha?: string;
  del_equipo?: boolean;
  respuesta?: { texto?: string; fecha?: string };
}

export interface PendienteDeOtra {
  id: string;
  clase: 'pendiente';
  titulo?: string;
  pregunta?: string;
  recomendacion?: string;
  fundamento?: Fundamento | null;
  materialidad?: string;
  prioritario?: boolean;
  monto?: number;
  monto_corregido?: number;
  condicional?: string;
  rubro?: string;
  papel?: string;
  /** Los demás papeles a los que toca. */
  papeles?: string[];
  tema?: string;
  observado?: string;
  comprobado?: string;
  a_quien?: string;
  /** Ante un indicio, qué sigue. */
  pasos?: unknown;
  huella?: string;
  /** De quién es lo que dice. */
  decision?: string;
  quien?: string;
  lo_dice?: 'varemo';
  /** Quién lo resuelve. */
  para?: string;
  /** «encargado»: se lo pidió quien revisó el papel de lejos. */
  resuelve?: string;
  /** Pide de lejos un cambio en su papel, como en el de esta compu. */
  pideCambio?: string;
  /** Es de un archivo que esa compu apartó: se decide donde está. */
  solo_ahi?: boolean;
  tambien_en?: DeQuien[];
  espera_socio?: boolean;
  /** Es de todos los días: también lo decide el encargado. */
  espera_encargado?: boolean;
  espera_prueba?: boolean;
  aviso_abierto?: boolean;
  detiene?: string[];
  corrige?: string[];
  contestada?: Contestada | null;
  respondida?: Respondida | null;
  platica_socio?: Escrito[];
  /** Cuánto pesa, en palabras. */
  cuanto?: string;
}

export interface PreguntaDeOtra {
  id: string;
  clase: 'pregunta';
  tipo: string;
  estado?: string;
  titulo?: string;
  pregunta?: string;
  recomendacion?: string;
  evidencia?: string;
  fundamento?: string;
  huella?: string;
  duda?: unknown;
  /** Con “Así” queda anotado lo que recomienda. */
  se_anota?: boolean;
  /** `antes`: lo que hoy dice, si lo cambia. */
  ficha?: { texto?: string; seccion?: unknown; antes?: string };
  /** Se la pasaron a la persona de esta compu. */
  para_mi?: boolean;
  pasada?: Pasada | null;
  contestada?: Contestada | null;
  respondida?: Respondida | null;
}

export interface Correccion {
  n?: number;
  que: string;
  celdas?: string;
  pendientes?: string[];
}

export interface PorCorregir {
  rubro: string;
  nombre: string;
  desde?: string;
  corregir: Correccion[];
}

export interface FuenteDeOtra {
  archivo?: string;
  de?: string;
  lugar?: string;
  /** Su copia en el legajo del equipo, si ya llegó. */
  legajo?: string | null;
}

export interface PapelDeOtra {
  id: string;
  clase?: 'papel';
  huella?: string;
  rubro: string;
  nombre: string;
  estado: string;
  desde?: string;
  nota?: string;
  corrida?: string;
  legajo?: string[];
  /** La de su entrega de hoy en el legajo del equipo, y desde cuándo está como se anuncia. */
  copia?: {
    lugar?: string | null;
    sha256?: string | null;
    desde?: string;
    /** La que alguien cambió después de aprobarse, y quedó junto. */
    apartada?: { archivo: string; cuando: string };
  } | null;
  /** Las copias de lo demás que entregó, y se aprueba con él. */
  anexos?: string[];
  /** La huella de cada archivo que se aprobaría. */
  entregado?: Record<string, string>;
  /** Lo que alguien le cambió a mano, mientras su asistente lo revisa. */
  cambio?: string;
  /** Y lo que dio por bueno. */
  revisado?: string[];
  fuentes?: FuenteDeOtra[];
  abiertos?: string[];
  corregido?: Papel['corregido'] | null;
  corregir?: Correccion[];
  cierra?: string;
  llego?: Papel['llego'] | null;
  /** Cuándo se revisó al último lo que alguien pidió de él, si se quedó como estaba. */
  mirado?: string;
  primera_firma?: string | null;
  aprobo?: string | null;
  respondida?: Respondida | null;
}

export interface PorHacer {
  id: string;
  rubro: string;
  nombre: string;
  respondida?: Respondida | null;
}

export type Carpeta = 'cliente' | 'equipo' | 'legajo';
export type CopiasDe = Partial<Record<Carpeta, { fecha?: string | null; sin_revisar?: number }>>;

interface Programado {
  que?: string;
  cuando?: string | null;
  tras_papel?: string | null;
  quien?: string | null;
  motivo?: string | null;
}

export interface FilaDe {
  corren?: { rubro?: string; papel?: string; desde?: string }[];
  esperan?: { rubro?: string; papel?: string; por?: string | null; desde?: string }[];
  /** A una hora, o cuando termine un papel. */
  programados?: Programado[];
  de_otras?: number;
  /** Ahí la rutina no corre sola. */
  a_mano?: true;
}

export interface Decidido {
  clase?: string;
  id?: string;
  tema?: string | null;
  titulo?: string;
  respuesta?: string;
  quien?: string | null;
  fecha?: string | null;
}

export type DeFondo = Record<string, unknown> & {
  no_viajo?: { que: string; van?: number; de?: number }[];
};

export interface CompuDelEquipo extends DeQuien {
  publicado?: string;
  /** Su asistente está preparando la auditoría. */
  preparando?: boolean;
  /** La dejó en pausa, y la retoma ahí. */
  prepara_en_pausa?: boolean;
  materialidad?: { global: number; ejecucion: number; trivial?: number } | null;
  pendientes?: PendienteDeOtra[];
  preguntas?: PreguntaDeOtra[];
  corregir?: PorCorregir[];
  papeles?: PapelDeOtra[];
  por_hacer?: PorHacer[];
  /** Los que hizo, y el equipo se quedó con el de otra compu. */
  cedidos?: Pick<PorHacer, 'rubro' | 'nombre'>[];
  fondo?: DeFondo | null;
  copias?: CopiasDe;
  fila?: FilaDe | null;
  decidido?: Decidido[];
  avisos?: number;
  /** Es la copia que se está viendo: sus pendientes y papeles ya salen en las listas de siempre. */
  alFrente?: true;
}

/** Algo que esta compu y otra cambiaron a la vez, o una copia en conflicto. */
export interface Cambiado {
  cuando: string;
  de?: Partial<DeQuien> | null;
  que: string;
  nombre?: string;
  mia?: boolean;
  copia?: string;
  carpeta?: string;
  buena?: string;
  sin_buena?: boolean;
  renglones?: unknown;
  renglones_total?: number;
  /** Dónde quedó todo lo que decía aquí. */
  completo?: string;
  versiones?: { donde?: string; aqui?: string; quedo?: string }[];
  /** Los pendientes de una compu que ya no la lleva, y que nadie ha preguntado en otra. */
  quedaron?: string[];
  todo?: boolean;
}

/** Lo que alguien decidió en esta compu y en la otra no se aplicó. */
export interface NoAplicada {
  rid: string;
  /** Dónde no se aplicó; sin ella, lo negó la nube. */
  compu?: string | null;
  /** Con dos años abiertos llega en los dos. */
  ejercicio: string;
  clase: string;
  id: string;
  titulo?: string;
  eleccion: string;
  texto?: string;
  quien?: string;
  razon?: string | null;
  fecha: string;
  persona?: string | null;
}

export interface Espera {
  activo: boolean;
  ejercicio?: string;
  /** Ésta. */
  compu?: string;
  compus: CompuDelEquipo[];
  gente?: DeQuien[];
  pasadas?: Record<string, Pasada>;
  copias?: CopiasDe;
  cambiado?: Cambiado[];
  no_aplicadas?: NoAplicada[];
  /** Desde otra compu ya se le avisó al equipo que la auditoría se trabaja en varias. */
  avisado?: boolean;
  /** Se armó de las copias para el socio. */
  aDistancia?: boolean;
  /** El año ya se cerró y la auditoría sigue en otro: lo que se conteste desde otra compu no le llega. */
  ya_no_viaja?: true;
}

/** De qué compu es algo, ya con cómo se le dice. */
export interface DeOtra extends DeQuien {
  quien: string;
  compuDe: string;
  /** Su rutina no corre sola. */
  aMano?: true;
}
