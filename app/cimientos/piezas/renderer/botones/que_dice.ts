// Lo que dice el globo de un botón.
import type { Renglon } from '../../../preguntas/comun/registros.ts';

export type BotonDeGlobo = readonly [
  texto: string,
  /** «peligro», «texto», o si es el principal. */
  acento?: 'peligro' | 'texto' | boolean | null,
  alPicar?: () => unknown,
];

export interface Globo {
  titulo?: string | null;
  /** Lo que haría el botón. */
  que?: string | null;
  renglones?: readonly Renglon[];
  /** Por qué está apagado, o cómo va lo que espera. */
  estado?: string | null;
  /** Lo que dice `estado` está en marcha. */
  vivo?: boolean;
  nota?: string | null;
  botones?: readonly BotonDeGlobo[];
  /** Es una pregunta, no una razón. */
  pregunta?: boolean;
  /** Un aviso que dejó un clic: sigue mientras su botón se vea. */
  seQueda?: boolean;
}

export type ConGlobo = HTMLElement & { globo?: Globo | null };
