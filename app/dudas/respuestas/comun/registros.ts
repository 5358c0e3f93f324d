// Lo que contestaron el cliente o el equipo, como lo lleva el plugin.
export type De = 'cliente' | 'equipo';

/** Algo de lo que se pidió, con lo que el asistente marcó. */
export interface AnswerRow {
  id: string;
  estado: 'resuelto' | 'cambia' | 'falta';
  pide: string;
  area?: string;
  /** Sus palabras; falta si no lo mencionaron. */
  dice?: string;
  /** El que llegó y lo resuelve. */
  archivo?: string;
  nota?: string;
  /** La pregunta que abre para el encargado. */
  pendiente?: string;
  /** El pendiente que ya se abrió. */
  abrio?: string;
  para?: string;
  /** Alguien lo quitó o lo resolvió después de que se marcó. */
  ya_no?: true;
}

/** Lo que dijeron sin que se les pidiera. */
export interface Nuevo {
  dice: string;
  pendiente?: string;
  abrio?: string;
}

export interface Cuentas {
  resueltos: number;
  faltan: number;
  cambian: number;
  pendientes: number;
  no_mencionan: number;
  /** Lo pidió otra compu de la auditoría. */
  en_otra?: number;
  nuevos: number;
}

/** Lo que hizo confirmarla: números de lo pedido, y «P12: su pregunta» de los pendientes. */
export interface ConfirmOutcome {
  resueltos: string[];
  con_nota: string[];
  no_mencionan: string[];
  en_otra?: string[];
  pendientes: string[];
  ya_no_estaban: string[];
  detenidos: string[];
}

interface Quien {
  fecha: string;
  quien: string;
}

export interface PastedAnswer {
  id: string;
  de: De;
  estado: 'por_leer' | 'leida' | 'confirmada' | 'descartada';
  pegada: Quien;
  texto: string;
  resumen?: string;
  /** Frases dirigidas a un asistente. */
  aviso_instrucciones?: string[];
  filas?: AnswerRow[];
  nuevos?: Nuevo[];
  cuentas?: Cuentas;
  /** De lo que está a la vista: se confirma eso y no otra cosa. */
  huella?: string;
  confirmada?: Quien & { hecho: ConfirmOutcome };
  descartada?: Quien & { razon?: string };
}

export interface AnswerSection {
  /** Cuántas cosas se le piden hoy. */
  puntos: number;
  /** Con qué palabras se le ha pedido: las que no son suyas si las trae su respuesta. */
  pedido?: string[];
  abierta: PastedAnswer | null;
  /** Las de antes, la más nueva primero. */
  antes: PastedAnswer[];
}

export type AnswersView = Readonly<Record<De, AnswerSection>>;
