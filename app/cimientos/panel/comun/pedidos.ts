// Lo que la página pide sobre la auditoría que la persona está viendo, y cómo se le contesta.

import type { Trabajo } from '../../puente/comun/tabla.ts';

/** La auditoría que la persona vio al picar: ahí se hace, aunque ya vea otra. */
export interface EnEsta {
  trabajo: Trabajo;
}

/** Quien lo hizo, y en cuál. */
export interface DeAlguien extends EnEsta {
  quien: string;
}

export type Anotado = { ok: true } | { error: string };

/** Dónde quedó lo que se guardó, o por qué no. */
export type Guardado = { ok: true; ruta: string } | { cancelado: true } | { error: string };

/** Quien no dijo su nombre. */
export const SIN_NOMBRE = 'Alguien en esta compu';
