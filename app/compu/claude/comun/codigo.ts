// El código que da la página de Anthropic para entrar. Pasa de largo: nadie lo guarda ni lo anota.

export type CodigoPegado =
  | { ok: true; codigo: string }
  /** Con `sin-espera` el código sirve, pero ya nadie lo espera. */
  | { ok: false; razon: 'vacio' | 'incompleto' | 'sin-espera'; codigo?: string };

const NOTAS = {
  vacio:
    'Primero copia el código con el botón de la página de Anthropic y vuelve a picarle a “Conectar”.',
  incompleto:
    'Ese código no está completo: cópialo otra vez con el botón de la página y vuelve a picarle a “Conectar”.',
  'sin-espera': 'Ya no hay una entrada esperando: vuelve a picar “Entrar con Anthropic”.',
} as const;

/** Lo que se dice bajo la caja del código. */
export const notaDelCodigo = (pegado: CodigoPegado): string =>
  pegado.ok ? 'Conectando…' : NOTAS[pegado.razon];
