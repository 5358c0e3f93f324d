// Lo que la página pide sobre la auditoría que la persona está viendo, y cómo se le contesta.

/** La auditoría que la persona está viendo: si ya se abrió otra, no se hace nada. */
export interface EnEsta {
  trabajo: string;
}

/** Quien lo hizo, en la auditoría que está viendo. */
export interface DeAlguien extends EnEsta {
  quien: string;
}

export type Anotado = { ok: true } | { error: string };

/** Dónde quedó lo que se guardó, o por qué no. */
export type Guardado = { ok: true; ruta: string } | { cancelado: true } | { error: string };

/** Quien no dijo su nombre. */
export const SIN_NOMBRE = 'Alguien en esta compu';
