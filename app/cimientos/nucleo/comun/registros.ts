// Los registros de las auditorías que ven los dos lados.
import type { Trabajo } from '../../puente/comun/tabla.ts';
import type { Mudanza } from './alta.ts';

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
  trabajo: Trabajo;
  empresa: string;
  identidad: string | null;
  ejercicio: string | null;
  existe: boolean;
  /** Está, pero no contesta, no deja leerla o se dañó: lo demás es lo último que se supo de ella. */
  falla?: 'callada' | 'permiso' | 'danada';
  ejercicios: string[];
  prueba: boolean;
  ejemplo: boolean;
  /** Su asistente sigue trabajando mientras se ve otra. */
  trabajando: boolean;
  /** El día en que se selló su legajo. */
  cerrado: string | null;
  /** El socio que se puso para firmar el último. */
  firma: { persona_id: string; nombre: string | null } | null;
}

export interface ListaDeAuditorias {
  /** La abierta. */
  actual: Trabajo | null;
  auditorias: AuditListEntry[];
  /** La última que se tuvo abierta no se pudo abrir: por qué, y qué hacer. Se abre sola en cuanto se pueda. */
  porAbrir?: string;
  /** La lista se dañó, o lo que se hace no se está pudiendo guardar: en una frase. */
  aviso?: string;
}

export interface AuditoriaAbierta {
  trabajo: Trabajo;
  alta: Alta | null;
  /** Cambió de lugar: primero se escogen otra vez sus carpetas. */
  mudanza?: Mudanza;
}
