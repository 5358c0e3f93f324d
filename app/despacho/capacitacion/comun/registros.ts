// La capacitación de la gente del despacho y lo que él evalúa de su competencia: como la da la nube y como se lee.
import type { Papel } from '../../../cimientos/nube/comun/registros.ts';

export interface Curso {
  id: string;
  /** El primer día de su mes. */
  fecha: string;
  horas: number;
  tema: string;
  curso: string;
  /** Quién lo dio. */
  de?: string;
}

export interface Competencia {
  texto: string;
  quien: string;
  fecha: string;
}

export interface PersonaCapacitada {
  id: string;
  nombre?: string;
  /** Es quien pregunta. */
  yo?: boolean;
  rol?: Papel | null;
  /** Las de cada año. */
  horas?: Readonly<Record<string, number>>;
  cursos?: readonly Curso[];
  competencia?: Competencia | null;
}

export interface FirmTraining {
  personas: readonly PersonaCapacitada[];
  ve_todos?: boolean;
  evalua?: boolean;
  anota_de_todos?: boolean;
  temas?: readonly string[];
}

export interface CursoEnPalabras extends Required<Curso> {
  ano: string;
}

export interface PersonaEnPalabras {
  id: string;
  nombre: string;
  yo: boolean;
  rol: Papel | null;
  horasAno: number;
  cursos: readonly CursoEnPalabras[];
  competencia: { texto: string; fecha: string } | null;
}

export interface GenteCapacitada {
  ano: string;
  personas: readonly PersonaEnPalabras[];
  veTodos: boolean;
  evalua: boolean;
  anotaDeTodos: boolean;
  temas: readonly { valor: string; texto: string }[];
}

export type TrainingView =
  GenteCapacitada | { sinNube: true } | { sinServicio: true; nota: string } | { error: string };

/** Un curso, lo que se evalúa de alguien (`habia`: lo que decía al escribirla) o un curso que se quita; con `id`, de otra persona. */
export type PorAnotar = { id?: string } & (
  | { quitar: string }
  | { competencia: string; habia?: string }
  | Omit<Curso, 'id'>
);
