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

/** Cómo se llaman la cuenta de la persona y su compu: nada de eso sale. */
export interface DeEstaCuenta {
  usuario: string;
  /** En Windows, la de Linux; vacío si no se sabe. */
  linux: string;
  compu: string;
}

/** De donde salen los nombres de una auditoría: su alta y las fichas `EMPRESA_*.md` de su carpeta. */
export interface DeUnaAuditoria {
  alta: Readonly<Record<string, unknown>> | null;
  fichas: readonly { nombre: string; texto: string }[];
}

/** Lo que se junta, todavía sin limpiar. */
export interface DiagnosticInput {
  origen: unknown;
  falla: string;
  datos: Readonly<Record<string, unknown>>;
  /** El texto completo de lo que anotó la preparación de Linux. */
  preparar: string;
  app: readonly string[];
  actualizador: readonly string[];
  shipit: readonly string[];
  corrida: readonly string[];
  cuenta: Partial<DeEstaCuenta>;
  /** Los de las auditorías de esta compu. */
  nombres: readonly string[];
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
