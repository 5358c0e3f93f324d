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
  /** Los que se quitaron de la lista de esta compu: sus carpetas siguen siendo de ese cliente. */
  fuera?: Record<string, Ejercicio>;
  [otra: string]: unknown;
}

export interface Ejercicio {
  carpetas?: Record<string, string>;
  espejos?: Record<string, string>;
  socio_firma?: { persona_id?: string; [otra: string]: unknown };
  /** Su nombre en la carpeta de su legajo, si otra empresa usa la misma del equipo. */
  legajo_de?: string;
  [otra: string]: unknown;
}

/** Una auditoría de esta compu, con todos sus años. En la página cada año es un renglón: ahí su seña lo dice. */
export interface AuditListEntry<Cual = string> {
  trabajo: Cual;
  empresa: string;
  identidad: string | null;
  /** El del renglón; de la auditoría, el último. */
  ejercicio: string | null;
  existe: boolean;
  /** Está, pero no contesta, no deja leerla o se dañó: lo demás es lo último que se supo de ella. */
  falla?: 'leyendo' | 'callada' | 'permiso' | 'danada';
  ejercicios: string[];
  prueba: boolean;
  ejemplo: boolean;
  /** Su asistente sigue trabajando mientras se ve otra. */
  trabajando: boolean;
  /** El día en que se selló el legajo de ese ejercicio. */
  cerrado: string | null;
  /** El de cada año que ya lo tiene. */
  cerrados: Readonly<Record<string, string>>;
  /** Cuántos cambios abiertos tiene cada año cerrado, si hay. */
  conCambio?: Readonly<Record<string, number>>;
  /** El socio que se puso para firmar cada año. */
  firmas: Readonly<Record<string, { persona_id: string; nombre: string | null }>>;
  /** Quiénes llevan el mismo cliente en otra carpeta, cada año que pase. */
  aparte?: Readonly<Record<string, string[]>>;
}

/** Lo que se ve de una lista: un renglón por año. */
export type RenglonDeAuditoria = AuditListEntry<Trabajo>;

export interface ListaDeAuditorias<Cual = string> {
  /** La abierta. */
  actual: Cual | null;
  auditorias: AuditListEntry<Cual>[];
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
