// El tablero de los papeles, como lo contesta su programa: cómo ha trabajado cada uno y cómo va hoy.
import type { CostRecord } from './costo.ts';

/** Lo que tardan las corridas terminadas de un papel con un esfuerzo. */
export type Tiempos = Readonly<Record<string, { minutos?: number; corridas?: number } | undefined>>;

/** Lo que gastaron las que corrieron solas, en puntos de cada límite. */
export type GastoMedido = Readonly<
  Record<
    string,
    { semanal?: { pct?: number; corridas?: number }; cinco?: { pct?: number } } | undefined
  >
>;

/** Por qué una corrida va como va. */
export interface Motivos {
  esfuerzo?: string;
  esfuerzo_pedido?: string;
  motivo_esfuerzo?: string;
  /** `juez`, `programa` o `regresion`. */
  revision?: string;
  motivo_revision?: string;
  /** El sorteo del revisor: uno de cada tantos. */
  cada?: number;
  /** El riesgo significativo que cubre. */
  riesgo?: string;
  /** Vuelve a hacer un papel aprobado para compararlo. */
  regresion?: boolean;
  corrige?: unknown;
}

export interface CorridaDelTablero extends Motivos {
  estado?: string;
  minutos?: number;
  resultado?: string;
  por?: string;
  nota?: string;
}

/** Cómo va la siguiente corrida de un papel. */
export interface Hoy {
  esfuerzo?: string;
  motivo_esfuerzo?: string;
  /** Va el revisor, no va, o se decide por sorteo. */
  juez?: boolean | null;
  motivo?: string;
  cada?: number;
  riesgo?: string;
}

export interface PapelDelTablero {
  rubro: string | number;
  papel: string;
  estado: string;
  razon?: string;
  /** Cuántas lleva normal sin falla. */
  seguidas?: number;
  tiempos?: Tiempos;
  hoy?: Hoy | null;
  /** La última va al final. */
  corridas?: readonly CorridaDelTablero[];
  gasto?: GastoMedido;
  de_otra?: { persona?: string; nombre_compu?: string } | null;
}

export interface PaperBoard {
  papeles: readonly PapelDelTablero[];
  medicion?: { modelo?: string; fecha?: string } | null;
  umbrales?: { firme?: number };
  /** Lo que gasta un papel de esta auditoría, y uno de cualquiera de las de esta compu. */
  consumo?: GastoMedido | null;
  consumo_de_la_compu?: GastoMedido | null;
  costo?: CostRecord | null;
  /** Los mismos papeles en las otras auditorías de esta compu. */
  despacho?: readonly {
    rubro: string | number;
    papel: string;
    tiempos?: Tiempos;
    gasto?: GastoMedido;
    auditorias?: number;
  }[];
}
