// Reconocer una invitación al despacho en lo que la persona pegó.

/** Con lo que empiezan las invitaciones que hace la nube. */
export const PREFIJO_INVITACION = 'inv_';

const INVITACION = new RegExp(
  String.raw`(?:^|\s)(${PREFIJO_INVITACION}[\w-]{20,40}\.[\w.-]*[\w-])(?=$|[\s.,;:])`,
  'i',
);

/** La invitación que venga en el texto, aunque traiga el mensaje entero; si no hay, el texto. */
export function sacarCodigo(texto: unknown): string {
  const limpio = String(texto ?? '').trim();
  return INVITACION.exec(limpio)?.[1] ?? limpio;
}

/** Qué parece ser lo pegado, sólo por cómo empieza. */
export const queCodigo = (texto: unknown): 'invitacion' | null =>
  sacarCodigo(texto).toLowerCase().startsWith(PREFIJO_INVITACION) ? 'invitacion' : null;
