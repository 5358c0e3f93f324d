// Las cartas a los abogados: cómo va cada una, con su pastilla.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Pill } from '../../../cimientos/piezas/comun/pastilla.ts';
import { palabra, palabraONada } from '../../piezas/comun/firma.ts';

export interface LetterRow {
  id: string;
  /** El abogado o su despacho. */
  titulo: string;
  de: 'casa' | 'fuera';
  chip: string;
  tono: string | null;
  nota: string;
  asuntos: string[];
  texto: string;
  falta: string[];
  markdown: string;
  confirmacion: string | null;
  /** Lo que toca ahora, con su norma. */
  primero: string | null;
  historia: string | null;
  porMandar: boolean;
}

export interface LawyerLettersView {
  situacion: string | null;
  filas: LetterRow[];
  nota: string;
}

const NOTA =
  'Cada carta la prepara la dirección y la manda el despacho; el abogado contesta directo al despacho. Su seguimiento va con las confirmaciones. Varemo no envía nada.';

type Suya = Pick<LetterRow, 'chip' | 'tono'>;
const POR_ESTADO = new Map<unknown, Suya>([
  ['por_mandar', { chip: 'Por mandar', tono: 'espera' }],
  ['enviada', { chip: 'Enviada', tono: 'curso' }],
  ['por_la_empresa', { chip: 'Por comprobar', tono: 'espera' }],
  ['directo', { chip: 'Llegó directo', tono: 'listo' }],
  ['validada', { chip: 'Comprobada', tono: 'listo' }],
  ['alternativos', { chip: 'Con otro procedimiento', tono: 'listo' }],
  ['no_aplica', { chip: 'Ya no hace falta', tono: null }],
]);
const LO_QUE_TOCA = new Map<unknown, Suya>([
  ['segundo_envio', { chip: 'Toca el segundo envío', tono: 'espera' }],
  ['sin_respuesta', { chip: 'Sin respuesta', tono: 'rojo' }],
]);

function pastilla({ estado, toca, de }: Readonly<Record<string, unknown>>): Suya {
  const suya = estado === 'enviada' && LO_QUE_TOCA.get(toca);
  if (suya) return suya;
  if (estado === 'directo' && de === 'casa') return { chip: 'Contestó', tono: 'listo' };
  return POR_ESTADO.get(estado) ?? { chip: 'Por revisar', tono: null };
}

export const pastillaDe = ({ chip, tono }: Suya): Pill => ({ texto: chip, ...(tono && { tono }) });

const textos = (dichos: unknown): string[] =>
  Array.isArray(dichos) ? dichos.map(palabra).filter(Boolean) : [];

function verCarta(una: Readonly<Record<string, unknown>>): LetterRow {
  const asuntos = textos(una.asuntos);
  const n = asuntos.length;
  const deCasa = una.de === 'casa';
  return {
    id: String(una.id),
    titulo: String(una.abogado),
    de: deCasa ? 'casa' : 'fuera',
    ...pastilla(una),
    nota: `Abogado de ${deCasa ? 'la casa' : 'fuera'} · ${n} ${n === 1 ? 'asunto' : 'asuntos'}`,
    asuntos,
    texto: palabra(una.texto).trim(),
    falta: textos(una.falta),
    markdown: palabra(una.markdown),
    confirmacion: palabraONada(una.confirmacion),
    primero: palabra(una.primero).trim() || null,
    historia: palabra(una.historia).trim() || null,
    porMandar: una.estado === 'por_mandar',
  };
}

export function litigiosParaVer(litigios: unknown): LawyerLettersView | null {
  if (!esRegistro(litigios) || !Array.isArray(litigios.cartas)) return null;
  const filas = litigios.cartas
    .filter(esRegistro)
    .filter(({ id, abogado }) => id && abogado)
    .map(verCarta);
  return filas.length > 0
    ? { situacion: palabraONada(litigios.situacion), filas, nota: NOTA }
    : null;
}
