// Lo que deja una auditoría al terminar: las lecciones de su equipo y lo que opinó el cliente.
import type { Anotado, DeAlguien, EnEsta } from '../../../cimientos/panel/comun/pedidos.ts';
import { pide } from '../../../cimientos/puente/comun/tabla.ts';

export interface Lecciones {
  bien: string;
  mal: string;
  cambiar: string;
}

/** Las preguntas al cliente; cada una se contesta del 1, mal, al 5, muy bien. */
export type Pregunta = 'trato' | 'tiempos' | 'utilidad';
export type Opinion = Record<Pregunta, number> & { comentario: string };

export interface DeUnAno {
  ejercicio: string;
  lecciones: Lecciones | null;
  opinion: Opinion | null;
}

export interface LessonsRecord extends DeUnAno {
  /** Lo que dejó el último año que se auditó. */
  anterior: DeUnAno | null;
  /** Quién copió las preguntas para mandárselas al cliente, y cuándo. */
  copiada: { quien: string; fecha: string } | null;
  preguntas: Record<Pregunta, string>;
  /** El mensaje para el cliente, en Markdown: Varemo no se lo manda. */
  mensaje: string;
}

export type LoQueSeAnota = DeAlguien &
  (({ que: 'lecciones' } & Lecciones) | ({ que: 'respuestas' } & Opinion) | { que: 'copiada' });

/** Lo más que se guarda de cada texto: las cajas se detienen ahí. */
export const LARGO = 1500;

export const lecciones = {
  lecciones: pide<(d: EnEsta) => LessonsRecord | null>('lecciones:leer'),
  anotarLecciones: pide<(d: LoQueSeAnota) => Anotado>('lecciones:anotar'),
};
