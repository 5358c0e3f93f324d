// Lo que comparten los renglones de «Personas del despacho».
import type { Quiza } from '../../../cimientos/piezas/renderer/nodo.ts';

export type Frase = string | readonly Quiza<Node | string>[];

export interface Bloque {
  /** Dice cómo salió lo último que se hizo. */
  decir(frase: Frase, como?: { falla?: boolean }): void;
  /** Lee otra vez a la gente y la pinta. */
  pintar(): Promise<void>;
  pintarCompus(): Promise<void>;
  /** La invitación que se acaba de hacer: su código no se puede volver a enseñar. */
  invitada(una: Invitada): Promise<void>;
  noSeInvito(error: string): Promise<void>;
  /** Quien ya se llama así, también el titular: el despacho reconoce a cada quien por su nombre. */
  seLlamaAsi(nombre: string): { id: string; nombre: string; invitar?: string } | undefined;
}

export interface Invitada {
  id: string;
  quien: string;
  codigo: string;
  vence: string;
  /** Es para otra compu de quien ya tiene acceso. */
  otraCompu: boolean;
  /** La nube dice que nadie ha entrado con ella. */
  pendiente?: boolean;
}

/** Lo que contesta el canal; si ni contestó, una falla con la frase de ese control. */
export const oFalla = <T>(pedido: Promise<T>, frase: string): Promise<T | { error: string }> =>
  pedido.catch(() => ({ error: frase }));
