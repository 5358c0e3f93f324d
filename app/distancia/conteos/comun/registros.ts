// La toma física y el arqueo como los contesta el programa que los lleva. Cantidades e importes son texto
// («1190», «-10.5»): así no pierden un centavo. Las cuentas de renglones sí son números.
import type { Pastilla } from '../../../cimientos/panel/comun/estados.ts';

export type TipoDeToma = 'inventario' | 'arqueo';

/** Quién contó, cuándo y desde dónde («celular», o esta compu). */
export interface Conto {
  quien?: string;
  cuando?: string;
  desde?: string;
}

/** Una lista o un arqueo de la auditoría, en corto. */
export interface CountListSummary {
  id: string;
  tipo: TipoDeToma;
  titulo: string;
  fecha: string;
  total?: number;
  contados?: number;
  por_contar?: number;
  con_diferencia?: number;
  /** Lo que se vio en el almacén y se agregó. */
  agregados?: number;
  /** Vacías, la página pone las suyas. La primera de un arqueo dice cómo va. */
  pastillas?: Pastilla[];
  ultimo?: Conto | null;
}

export interface CountState {
  prendida?: boolean;
  apagada?: boolean;
  tomas: CountListSummary[];
}

export interface LineCount extends Conto {
  contado: string;
  nota?: string;
  /** Dónde quedó, junto a la auditoría; a la página sale sólo su nombre. */
  foto?: string;
}

export interface CountLine {
  n: number;
  codigo: string;
  descripcion: string;
  ubicacion: string;
  unidad: string;
  porque: string;
  motivo?: 'valor' | 'negativo' | 'azar';
  conteo: LineCount | null;
}

export interface AddedItem extends LineCount {
  clave: string;
  codigo: string;
  descripcion: string;
  ubicacion: string;
  unidad: string;
  /** Si la lista del cliente lo trae; sin ella, no se sabe. */
  en_lista?: boolean | null;
}

export interface Papelito {
  concepto: string;
  importe: string;
}

/** Lo que hay en una caja. */
export interface CashTally {
  /** De cada valor («1000», «0.50»), cuántas piezas; sin ninguna, no está. */
  denominaciones: Record<string, string>;
  vales: Papelito[];
  comprobantes: Papelito[];
  nota: string;
}

export interface CashCount {
  /** En libros. */
  saldo: string;
  contado: (CashTally & Conto) | null;
}

export interface CountList {
  id: string;
  tipo: TipoDeToma;
  titulo: string;
  fecha: string;
  /** El celular enseña también lo que contó el cliente. */
  ensenar_cliente?: boolean;
  fuente?: { archivo?: string; renglones?: number; valor_total?: string } | null;
  /** Lo que se pidió contar, y qué parte del valor cubre lo escogido. */
  seleccion?: { valor?: number; azar?: number; piso?: number; cobertura?: string } | null;
  renglones: CountLine[];
  agregados: AddedItem[];
  arqueo: CashCount | null;
}

export type EstadoDeConteo = 'igual' | 'diferencia' | 'por_contar';

export interface DifferenceLine {
  n: number;
  codigo: string;
  descripcion: string;
  unidad: string;
  libros: string;
  /** Lo que contó el cliente, si lo dio. */
  cliente?: string | null;
  contado?: string | null;
  dif_cliente?: string | null;
  dif_libros?: string | null;
  valor_dif?: string | null;
  estado: EstadoDeConteo;
}

export interface CashDifference {
  saldo: string;
  efectivo: string;
  vales: string;
  comprobantes: string;
  total: string;
  diferencia: string;
  estado: EstadoDeConteo;
}

export interface CountDifferences {
  renglones: DifferenceLine[];
  resumen?: {
    pastillas?: Pastilla[];
    contados?: number;
    con_diferencia?: number;
    por_contar?: number;
    valor_dif_total?: string;
  };
  arqueo?: CashDifference | null;
  /** Lo que falta revisar. */
  falta?: string[];
}

export interface CountView {
  toma?: CountList;
  diferencias?: CountDifferences;
  error?: string;
}

/** Lo que otra compu del equipo está contando. */
export interface TeamCountList {
  id: string;
  tipo: TipoDeToma;
  titulo?: string;
  fecha?: string;
  total?: number;
  contados?: number;
  /** Un arqueo ya contado. */
  contado?: boolean;
  persona?: string;
  /** Lo contado, con lo que decían los libros. Una versión de antes no lo deja dicho. */
  cifras?: readonly { que: string; contado: string; libros?: string }[];
  /** A su compu se le quitó el acceso: ahí ya nadie la cuenta. */
  sin_acceso?: boolean | null;
}
