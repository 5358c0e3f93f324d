// Una nota del asistente o del plugin, lista para leerse aquí. Lo que cita sólo se puede abrir si lleva a un
// lugar de la auditoría: la página dice cuál cita se picó y nunca a dónde va.

import type { Trabajo } from '../../puente/comun/tabla.ts';

export type TipoDeCita = 'nota' | 'archivo' | 'carpeta' | 'web';

export interface Cita {
  texto: string;
  tipo: TipoDeCita;
  /** De una dirección que nadie conoce: se dice en su liga, y se pregunta antes de abrirla. */
  sitio?: string;
}

export interface Nota {
  /** Con qué se vuelve a pedir; nunca se enseña. */
  id: string;
  titulo: string;
  /** Su título es el primer renglón de su texto. */
  conTitulo: boolean;
  /** Dónde vive, en palabras. */
  ubicacion: string;
  texto: string;
  /** Lo que cita y lleva a algún lado, como está escrito. */
  citas: Cita[];
  /** La copia que la trae, si no es la que se ve. */
  de?: Trabajo;
  /** Las novedades de las leyes: no son de ninguna auditoría. */
  deLeyes?: true;
  /** La parte de la que se habla: «2», «P1». */
  apartado: string | null;
}

/** Cómo quedó lo que la persona pidió abrir. */
export interface Apertura {
  ok?: boolean;
  error?: string;
  /** Lo que hay que saber de lo que se abrió: que es una copia, o que es de otra compu. */
  copia?: { titulo: string; que: string; nota: string };
  /** Con `error`: todavía no se puede, y qué hacer. */
  aviso?: { titulo: string; que: string; nota: string };
  /** Era una nota: se lee aquí. */
  nota?: Nota;
  /** La escribió el asistente y nadie la conoce: se abre cuando la persona la lee y dice que sí. */
  porConfirmar?: { direccion: string; sitio: string };
}
