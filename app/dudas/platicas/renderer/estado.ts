// La plática que se ve en la hoja: una a la vez. Cada conversación que se abre es otro objeto, así que lo
// que llega tarde sabe si la suya todavía se ve.
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import type { Asunto } from '../comun/asunto.ts';
import type { Propuesta } from '../comun/propuestas.ts';

export interface Platica {
  readonly trabajo: Trabajo;
  /** De qué empresa y de qué año es: con la hoja abierta, un aviso puede pasar a otra. */
  readonly de: readonly [empresa: string | null, ejercicio: string | null];
  readonly asunto: Asunto;
  /** La que escogió de la lista, o null si una nueva; sin escoger se ve la última. */
  readonly cual: string | null | undefined;
  /** Null hasta que se manda su primer mensaje. */
  id: string | null;
  /** Ya se sabe si continúa una conversación: lo que se mande antes la espera. */
  lista: Promise<unknown>;
  /** El asistente todavía no acaba de contestar. */
  ocupada: boolean;
  /** Lo último que la persona le mandó, ya que le llegó. */
  leLlego: { texto: string; archivos: readonly string[] } | null;
  /** La persona la quiso borrar cuando todavía no existía. */
  seBorra: boolean;
  propuestas: readonly Propuesta[];
}

export let aclarando: Platica | null = null;

const alCambiar: (() => void)[] = [];

/** Corre al pasar a otra conversación y al cerrar la hoja: lo que se preguntaba ya no vale. */
export const alCambiarPlatica = (f: () => void): void => void alCambiar.push(f);

export function ponerPlatica(nueva: Platica | null): void {
  aclarando = nueva;
  for (const f of alCambiar) f();
}
