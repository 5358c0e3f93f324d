// Ir contra lo que la aplicación hizo o recomienda pide una razón de una línea. Nadie la acepta ni la
// rechaza en silencio: va con lo que se pidió, y el asistente la revisa contra la evidencia y la norma.

/** «Porque sí» no es una razón. */
const MINIMO = 12;

/** Un lugar donde se pide una razón. */
export interface LugarPorQue {
  pregunta: string;
  /** Qué pasa. */
  texto: string;
  /** Lo que se lee dentro de la caja vacía. */
  campo: string;
  /** Las letras que se guardan. */
  largo?: number;
  boton: string;
  /** Quita algo. */
  peligro?: boolean;
  /** A quien no la escribe no se le dice que el asistente la revisa: no lo hace, o su texto ya lo dijo. */
  explica?: boolean;
}

export const LUGARES = {
  deshacerMejora: {
    pregunta: '¿Deshacer la mejora?',
    texto:
      'La plantilla o el instructivo regresan a como estaban antes de ella. Lo que ya se entregó no cambia. Antes, el asistente revisa tu porqué contra la evidencia y la norma: si choca, te lo dice y lo platican.',
    campo: '¿Por qué la deshaces? Una línea…',
    boton: 'Deshacer',
    explica: true,
  },
  usarApartado: {
    pregunta: '¿Usarlo?',
    texto:
      'Deja de estar apartado: los asistentes ya lo pueden abrir y los papeles usarlo. Lo que viste queda anotado con tu nombre, para quien firma.',
    campo: '¿Qué viste al abrirlo? Una línea…',
    largo: 500,
    boton: 'Usarlo',
    explica: true,
  },
  retirar: {
    pregunta: '¿Retirar esta decisión?',
    texto: 'No se aplica en la compu que la lleva. La puedes volver a decidir desde su copia.',
    campo: '¿Por qué la retiras? Una línea…',
    largo: 300,
    boton: 'Retirarla',
    peligro: true,
    explica: true,
  },
} satisfies Record<string, LugarPorQue>;

/** Lo que se lee en la caja de quien contesta contra lo que recomienda el asistente. */
export const POR_QUE =
  '¿Por qué? Una línea: el asistente la revisa contra la evidencia y la norma antes de seguir…';

export const esRazon = (escrito: string): boolean =>
  escrito.replace(/\s+/g, ' ').trim().length >= MINIMO;

/** Lo que se le dice a quien no ha escrito una razón; null si ya la escribió. */
export function falta(escrito: string, { corto = false } = {}): string | null {
  if (esRazon(escrito)) return null;
  const pide = 'Escribe por qué, en una línea';
  return corto
    ? `${pide}.`
    : `${pide}: el asistente lo revisa contra la evidencia y la norma, y si choca lo platican.`;
}
