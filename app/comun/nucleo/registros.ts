// Los registros de las auditorías que ven los dos lados.

/** El alta de una auditoría, como la escribe el programa de altas del plugin. */
export interface Alta {
  empresa?: string;
  identidad?: string;
  prueba?: boolean;
  ejemplo?: boolean;
  ejercicios?: Record<string, Ejercicio>;
  [otra: string]: unknown;
}

export interface Ejercicio {
  carpetas?: Record<string, string>;
  espejos?: Record<string, string>;
  socio_firma?: { persona_id?: string; [otra: string]: unknown };
  [otra: string]: unknown;
}

/** Un renglón de la lista de auditorías. */
export interface AuditListEntry {
  trabajo: string;
  empresa: string;
  identidad: string | null;
  ejercicio: string | null;
  existe: boolean;
  ejercicios: string[];
  prueba: boolean;
  ejemplo: boolean;
  /** Su asistente sigue trabajando mientras se ve otra. */
  trabajando: boolean;
  /** El día en que se selló su legajo. */
  cerrado: string | null;
  sinSocio: boolean;
}

export interface AuditoriaAbierta {
  trabajo: string;
  alta: Alta | null;
}
