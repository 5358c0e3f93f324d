// Ir contra lo que la aplicación hizo o recomienda pide una razón de un renglón. No la juzga la aplicación: va
// con lo que se pide, y el asistente la revisa.

/** Las letras que ya son una razón. */
export const MINIMO = 12;

const ESCRIBE = 'Escribe por qué, en una línea';

/** Lo que se dice si la razón no alcanza; null si ya alcanza. */
export function falta(razon: string, { corto = false }: { corto?: boolean } = {}): string | null {
  if (razon.replace(/\s+/g, ' ').trim().length >= MINIMO) return null;
  return corto
    ? `${ESCRIBE}.`
    : `${ESCRIBE}: el asistente lo revisa contra la evidencia y la norma, y si choca lo platican.`;
}

/** Dónde se pregunta. `explica`: su texto ya dice que el asistente la revisa. */
export const LUGARES = {
  deshacerMejora: {
    pregunta: '¿Deshacer la mejora?',
    texto:
      'La plantilla o el instructivo regresan a como estaban antes de ella. Lo que ya se entregó no cambia. Antes, el asistente revisa tu porqué contra la evidencia y la norma: si choca, te lo dice y lo platican.',
    campo: '¿Por qué la deshaces? Una línea…',
    boton: 'Deshacer',
    explica: true,
  },
} as const;
