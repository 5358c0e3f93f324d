// El modo tutor: qué se probó en un papel y con qué norma, y una pregunta que nunca frena su revisión.
import { pide, type Trabajo } from '../../../cimientos/puente/comun/tabla.ts';

export interface Pregunta {
  id: string;
  texto: string;
  opciones: string[];
}

export interface Tarjeta {
  hay: true;
  probo: string;
  /** Con qué norma, en una frase; vacía si no cita ninguna. */
  norma: string;
  normas: string[];
  por_verificar: boolean;
  concluyo?: string;
  /** `lector`: de lo que entendió alguien que no lo hizo. Si no, de la ficha de su instructivo. */
  de_donde: string;
  pregunta?: Pregunta;
  /** Cómo le fue a esta persona, si ya la contestó o la saltó. */
  ya?: 'acerto' | 'fallo' | 'salto';
}

export interface AjusteDelTutor {
  /** Esta versión lo trae. */
  candado: boolean;
  /** Esta persona lo tiene prendido. */
  prendido: boolean;
}

interface DelPapel {
  trabajo: Trabajo;
  rubro: string;
  papel: string;
  /** El nombre que se recuerda en esta compu. */
  quien: string;
}

export interface Respuesta extends DelPapel {
  pregunta: string;
  /** El lugar de la que escogió; null es que la saltó. */
  opcion: number | null;
}

export type Contestada =
  | { ok: true; resultado: 'acerto' | 'fallo' | 'salto'; buena: number; explicacion: string }
  | { error: string };

export const tutor = {
  tutorAjuste: pide<() => AjusteDelTutor>('tutor:ajuste'),
  tutorCambiar:
    pide<(d: { prendido: boolean }) => { ok: true; prendido: boolean } | { error: string }>(
      'tutor:cambiar',
    ),
  tutorDelPapel:
    pide<(d: DelPapel) => Tarjeta | { hay: false; prendido?: boolean; apagado?: boolean }>(
      'tutor:del-papel',
    ),
  tutorContestar: pide<(d: Respuesta) => Contestada>('tutor:contestar'),
};
