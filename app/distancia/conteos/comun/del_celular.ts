// Lo que se cuenta desde un celular: si puede viajar, y qué llegó.

/** Lo que esta compu sabe de una auditoría y de quien la lleva. */
export interface PhoneCountContext {
  sinNube: boolean;
  /** Ya se sabe quién es. */
  sabido: boolean;
  /** La copia cifrada del despacho; null mientras la nube no diga. */
  copiaDespacho: boolean | null;
  /** Por qué no sale de aquí la copia de ésta: es la de prueba, o su contrato no lo deja. */
  copiaAuditoria: 'prueba' | 'contrato' | null;
  rol: string | null;
  titular: boolean;
  /** Tiene un celular emparejado que todavía entra. */
  celularMio: boolean;
}

/** «Desde tu celular». */
export interface PhoneCountBlock {
  puede: boolean;
  tono: 'warn' | 'azul' | 'ok' | '';
  chip: string;
  texto: string;
  queHacer: string | null;
  como: string;
  /** Primero hay que emparejar un celular. */
  emparejar: boolean;
}

/** Algo que llegó y no se pudo anotar. */
export interface NoAnotado {
  id?: string;
  por_que?: string;
  /** Ya no tenía dónde ir: quedó guardado aparte, dentro de la auditoría. */
  aparte?: boolean;
  quien?: string;
  /** «Filtro industrial: 1190». */
  que?: string;
}

interface Recibido {
  recibidos?: number;
  /** Cuántos de cada año. */
  por_ano?: Record<string, number>;
  /** Quiénes los contaron. */
  quienes?: string[];
  no?: NoAnotado[];
}

export interface PhoneCountReceipt extends Recibido {
  /** Las auditorías que recibieron algo. */
  trabajos?: string[];
  /** Lo de cada una. */
  por_trabajo?: Record<string, Recibido>;
}

/** Lo último que le llegó a una auditoría. */
export interface PhoneArrival {
  n: number;
  porAno?: Readonly<Record<string, number>>;
  no: NoAnotado[];
  t: string;
  quien: string | null;
}
