// Lo que ningún asistente abre, como queda escrito para todos.

export interface CarpetasDeAuditoria {
  trabajo: string;
  /** Donde trabaja su asistente: su carpeta y sus espejos. Ningún otro entra. */
  propias: string[];
  /** Las del cliente y del despacho que nombra su alta: ahí no entra ningún asistente. */
  carpetas: string[];
  /** Cómo se llama la empresa, y sus carpetas del cliente y del equipo: ninguna otra las toma por suyas sin preguntar. */
  nombres?: string[];
  cliente?: string[];
  equipo?: string[];
  /** Con qué se abre otra sesión en ella, cuidada igual: la de cada papel. */
  sesion?: { ajustes: Record<string, unknown>; entorno: NodeJS.ProcessEnv };
}

/** Con las rutas como las ven las sesiones. */
export interface AlDia {
  /** Lo que la aplicación guarda de todas las auditorías juntas. */
  aplicacion: string[];
  auditorias: CarpetasDeAuditoria[];
  /** Las que hay que cerrar para que nadie vea ninguna, sin decir cómo se llama cada cliente. */
  tapan: string[];
}
