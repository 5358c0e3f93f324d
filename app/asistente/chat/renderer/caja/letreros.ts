// Lo que dicen las cajas vacías, siempre entero en un renglón.
import {
  elQueCabe,
  LETRERO_CAJA,
  LETRERO_SIN_ACCESO,
  LETRERO_SOBRE,
} from '../../comun/letreros.ts';
import { chat } from '../estado.ts';

type Medir = (letrero: string) => number;

/** Un solo lienzo mide los letreros de toda la página. */
let lienzo: CanvasRenderingContext2D | null = null;

function conLaLetraDe(caja: Element): Medir {
  lienzo ??= document.createElement('canvas').getContext('2d')!;
  const { fontStyle, fontWeight, fontSize, fontFamily } = getComputedStyle(caja);
  lienzo.font = `${fontStyle} ${fontWeight} ${fontSize} ${fontFamily}`;
  return letrero => lienzo!.measureText(letrero).width;
}

/** El letrero de una caja a su ancho de hoy; null si está escondida. */
export function letreroQueCabe(
  caja: HTMLTextAreaElement,
  medir: Medir = conLaLetraDe(caja),
): string | null {
  if (!caja.clientWidth) return null;
  const esDelChat = caja.id === 'entrada-chat';
  if (esDelChat && caja.matches('.sin-acceso')) return LETRERO_SIN_ACCESO;
  const { paddingLeft, paddingRight } = getComputedStyle(caja);
  const libre = caja.clientWidth - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight);
  return elQueCabe(esDelChat && chat.sobre ? LETRERO_SOBRE : LETRERO_CAJA, libre, medir);
}

export function ponerLetrero(caja: HTMLTextAreaElement): void {
  const letrero = letreroQueCabe(caja);
  if (letrero !== null && caja.placeholder !== letrero) caja.placeholder = letrero;
}

/** Escoge su letrero cada vez que la caja cambia de tamaño. */
export const vigilarLetrero = (caja: HTMLTextAreaElement): void =>
  new ResizeObserver(() => ponerLetrero(caja)).observe(caja);
