// Los registros de las sesiones que ven los dos lados.
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import type { PlanGuardado } from '../../chat/comun/plan.ts';
import type { Agente, EnLaCaja, SessionEvent } from './eventos.ts';
import type { Tarjeta } from './tarjeta.ts';

/** Un renglón del chat guardado. */
export type SavedChatLine =
  | { t: string; quien: 'persona' | 'asistente'; texto: string; adjuntos?: string[]; nota?: string }
  | { t: string; quien: 'tarjeta'; id: string };

/** Lo que se anota en el chat guardado; la hora la pone quien lo guarda. */
export type EntradaDeChat =
  | {
      quien: 'persona' | 'asistente';
      texto: string;
      adjuntos?: readonly string[];
      /** Lo que va bajo su burbuja: quién lo pidió, si no lo escribió ella, o de qué año es. */
      nota?: string | undefined;
    }
  | { quien: 'tarjeta'; id: string };

export interface ChatGuardado {
  trabajo: Trabajo;
  chat: SavedChatLine[];
  preguntas: Tarjeta[];
  /** Su asistente se quedó a media tarea la última vez: se cerró Varemo. */
  cortada?: boolean;
  /** O Claude no siguió, como al acabarse el límite. */
  aMedias?: boolean;
  /** Lo guardado se dañó: lo que trae no es todo. */
  leFalta?: boolean;
}

/** La conversación de una auditoría al abrir su asistente. */
export interface Conversacion {
  ok: true;
  /** Su sesión ya trabajaba por detrás. */
  retomada: boolean;
  chat: SavedChatLine[];
  preguntas: Tarjeta[];
  /** Su asistente se quedó a media tarea la última vez: se cerró Varemo. */
  cortada?: boolean;
  /** O Claude no siguió, como al acabarse el límite. */
  aMedias?: boolean;
  /** Lo guardado se dañó: lo que trae no es todo. */
  leFalta?: boolean;
  ocupada: boolean;
  /** Cuántos agentes trabajan aparte. */
  aparte: number;
  /** Lo que hace falta para volver a pintar su turno. */
  eventos: SessionEvent[];
  /** Su plan, que dura más que un turno. */
  plan: PlanGuardado;
  /** Los agentes que se detuvieron solos mientras no se veía, y cuándo. */
  detenidos: (Agente & { t?: number })[];
  /**
   * Lo que la persona escribió y todavía no lee, en orden. La página lo vuelve a pintar en espera y
   * se hace cargo de él: si la sesión acaba, se lo regresa a la persona. `texto` es lo que le llega, si
   * no es lo que se ve.
   */
  esperando: {
    id: string;
    visible: string;
    texto?: string;
    adjuntos: string[];
    alFinal: boolean;
    nota?: string;
  }[];
}

/** Lo que hay que saber antes de dejar la auditoría en pantalla. */
export interface AntesDeCambiar {
  trabaja: boolean;
  /** Ya no cabe otra trabajando por detrás. */
  lleno: boolean;
  detras: string[];
  aqui: string | null;
  gb: number;
  maximo: number;
}

/** Lo que la persona tiene en la caja de una auditoría, o va en camino y no sabe que haya llegado. */
export interface Escrito {
  trabajo: Trabajo;
  /** `de`: el id con que va a esperar ese mensaje. `t`: cuándo se mandó; si desde entonces se dijo, ya llegó. */
  cajas: (EnLaCaja & { de?: string; t?: string })[];
  /** Los mensajes que en la página siguen en espera. */
  esperan: string[];
  /** La página no ha traído lo que ya estaba guardado: esto se le suma. */
  seSuma?: boolean;
}

export interface MensajePorMandar {
  texto?: string;
  /** Rutas de los archivos que van con él. */
  adjuntos?: string[];
  ahora?: boolean;
  /** Lo que muestra su burbuja; sin esto no queda en el chat guardado. */
  visible?: string;
  /** Lo que va bajo su burbuja. */
  nota?: string;
  /** El id con que espera a que acabe el paso. */
  esperar?: string;
  /** Espera a que acabe el turno, y no sólo el paso. */
  alFinal?: boolean;
  /** Antes de que le llegue se copia lo nuevo de las carpetas; con `revisar`, además se le dice qué es. */
  loNuevo?: 'copiar' | 'revisar';
}

export type RespuestaDeEnvio =
  | boolean
  | { error: string }
  /** Con `alFinal` lo lee al acabar el turno; sin él, al acabar el paso. */
  | { espera: true; alFinal?: true }
  | { nativo: true };
