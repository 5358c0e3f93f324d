/** Lo que cambia algo de la auditoría se pide por la puerta de los registros. */
export const anotar = (
  programa: string,
  accion: string,
  { opciones, entrada }: { opciones?: object; entrada?: unknown } = {},
) => ({
  usa: 'mcp__plugin_varemo_registros__anotar',
  con: { programa, accion, opciones, entrada },
});

/** Lo que el suplente hace en su turno, uno tras otro. */
export type Paso =
  | { dice: string }
  /** Usa una herramienta; `nota` es lo que escribe para sí antes. */
  | {
      usa: string;
      con: Record<string, unknown>;
      nota?: string;
      /** El número de la tarea que crea. */
      tarea?: string;
      /** Lo que sigue, según lo que contestó la herramienta. */
      luego?: (dicho: string) => readonly Paso[];
      /** Si no se pudo. */
      siFalla?: (porque: string) => readonly Paso[];
    }
  /** Lanza a otro que trabaja aparte. */
  | { encarga: string; pasos: readonly Paso[] };
