// Lo que dice un globo y lo que pide una razón.
import type { Renglon } from '../../comun/preguntas/registros.ts';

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

/** Un lugar donde ir contra la aplicación pide una razón. */
export interface LugarPorQue {
  pregunta?: string;
  texto?: string;
  /** Lo que se lee dentro de la caja vacía. */
  campo: string;
  boton?: string;
  peligro?: boolean;
  /** Su texto ya dice que el asistente revisa la razón. */
  explica?: boolean;
}
