// Lo que se le manda a Varemo cuando algo falla, y cómo lo ve antes la persona.

/** De dónde sale un diagnóstico: los primeros cinco los manda la persona. */
export type Origen =
  | 'preparar'
  | 'instalar'
  | 'comentario'
  | 'copias'
  | 'respaldo'
  | 'actualizacion'
  | 'cierre'
  | 'parte'
  | 'papel'
  | 'asistente';

export interface Diagnostic {
  origen: Origen;
  falla?: string;
  datos: Record<string, string>;
  preparar: string[];
  app: string[];
  actualizador?: string[];
  shipit?: string[];
  corrida?: string[];
}

/** Tal como la persona lo ve: justo lo que sale. */
export interface DiagnosticPreview {
  titulo: string;
  falla: string | null;
  /** Su nombre y su valor. */
  filas: [string, string][];
  preparar: string[];
  app: string[];
  actualizador: string[];
  shipit: string[];
  corrida: string[];
  nota: string;
}

/** Lo que agrega quien conoce la falla a lo que se junta de la compu. */
export interface DeLaFalla {
  datos?: Readonly<Record<string, string | number | null | undefined>>;
  actualizador?: readonly string[];
  shipit?: readonly string[];
  corrida?: readonly string[];
}

export interface DiagnosticoArmado {
  diagnostico: Diagnostic;
  /** Cuántos renglones se le quitaron porque nombraban a una auditoría. */
  quitados: number;
  /** También lo revisó el programa del plugin. */
  revisor: boolean;
}

export type VistaPrevia = { ok: true; previa: DiagnosticPreview } | { ok: false };

export type DiagnosticoMandado =
  | { ok: true; folio: string; texto: string }
  | { ok: true; pendiente: true; texto: string }
  | { ok: false; texto: string };

/** El folio de uno que salió después, o por qué no lo tiene. */
export interface FolioDespues {
  folio: string | null;
  origen: Origen | null;
  aviso?: { titulo: string; texto: string };
}
