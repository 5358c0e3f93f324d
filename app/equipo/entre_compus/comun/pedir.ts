// Lo que se le pide a la compu que lleva un papel: qué se pregunta antes, y qué hace con las palabras de la persona.
import type { ActionQuestion } from '../../../cimientos/preguntas/comun/registros.ts';
import type { DeOtra } from './registros.ts';

const PIDE: Readonly<Record<string, readonly [boton: string, hace: string]>> = {
  corregir: ['Corregir ahora', 'lo corrige'],
  instruir: ['Instruir', 'lo instruye, a fondo'],
  calificar: ['Calificar', 'lo califica'],
  llego: ['Revisarlo', 'revisa si ya llegó lo que le falta y, si ya está, lo hace'],
  hacer: ['Hacer', 'lo hace'],
  aclarar: ['Mandar', 'lo revisa con lo que le aclaras'],
  mejorar: ['Pedir la mejora', 'la revisa contra el papel, sus fuentes y la norma, y la hace'],
};

interface ConMas {
  /** Lo que lleva, medido en esta compu. */
  lleva?: string | null;
  /** El archivo que parece ser lo que le falta. */
  archivo?: string | null;
  /** Quien lo pide es la misma persona, desde su otra compu. */
  suya?: boolean;
}

export function preguntaPapel(
  { nombre, deOtra }: { nombre: string; deOtra: DeOtra },
  eleccion: string,
  { lleva, archivo, suya = false }: ConMas = {},
): ActionQuestion {
  const { compuDe, quien } = deOtra;
  const [boton, hace] = PIDE[eleccion] ?? ['Pedirlo', 'lo atiende'];
  const aLaFila = `“${nombre}” va a la fila de su compu.`;
  return {
    pregunta: `¿${boton === 'Mandar' ? 'Mandarlo' : boton} en ${compuDe}?`,
    boton,
    texto:
      eleccion === 'llego' && archivo
        ? `El asistente de ${quien} abre “${archivo}”, que parece ser lo que le falta, y si lo es, hace el papel: ${aLaFila}`
        : `El asistente de ${quien} ${hace}: ${aLaFila}`,
    renglones: [
      {
        etiqueta: 'Gasta',
        texto: `Del límite de ${compuDe}${suya ? '' : ', no del tuyo'}.${lleva ? ` ${lleva}.` : ''}`,
      },
      { etiqueta: 'Si está apagada', texto: 'Se pide en cuanto se prenda.' },
    ],
  };
}

const MINIMO = 3;

/** Lo que se pide con palabras. */
export const CON_PALABRAS = {
  aclarar: {
    campo: 'Si ya lo subiste, es otro archivo o no aplica: dilo aquí',
    falta: 'Escribe lo que le quieres decir.',
  },
  mejorar: { campo: 'Qué le cambiarías a este papel', falta: 'Escribe qué le cambiarías.' },
} as const;

export const faltaDecir = (eleccion: keyof typeof CON_PALABRAS, escrito: string): string | null =>
  escrito.replace(/\s+/g, ' ').trim().length < MINIMO ? CON_PALABRAS[eleccion].falta : null;
