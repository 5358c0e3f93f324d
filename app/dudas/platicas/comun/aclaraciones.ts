// Las pláticas aparte del chat: cada una es sobre un papel, un pendiente o una corrección, y se puede
// continuar otro día.

import { bloques, type SessionEvent } from '../../../asistente/sesiones/comun/eventos.ts';
import { deClaudeCode } from '../../../asistente/sesiones/comun/fallas.ts';
import { comoLoEscribio } from '../../../asistente/sesiones/comun/mensajes.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';

/** Los días sin uso con que una plática se borra sola. */
export const DIAS_VIDA = 30;
/** Lo que se usó antes ya se borra. */
export const yaVencio = (ahora = Date.now()): number => ahora - DIAS_VIDA * 24 * 60 * 60_000;

/** Con quién es la plática de una corrección: quien la pidió o quien la decide. */
export type Lado = 'persona' | 'socio';

export interface ClarificationEntry {
  /** También es la id de su conversación en Claude Code. */
  id: string;
  correccion?: string;
  para?: Lado;
  pendiente?: string;
  /** De qué año es el papel: el mismo se hace en todos. Una de una versión de antes no lo dice. */
  ejercicio?: string;
  rubro: unknown;
  papel: string | null;
  nota: string | null;
  creada: string;
  usada?: string;
  estado: 'abierta' | 'cerrada';
  cerrada?: string;
}

/** De qué se quiere platicar. */
export interface DeQue {
  rubro?: unknown;
  papel?: string | null;
  pendiente?: string;
  correccion?: string;
  para?: Lado;
}

/** La copia de una auditoría que lleva otra compu: las huellas de su empresa y de esa compu, y su año. */
export interface DeUnaCopia {
  empresa: string;
  compu: string;
  ejercicio: string;
}

export interface MensajeDeAclaracion {
  quien: 'tuya' | 'suya';
  texto: string;
  /** Los nombres de los que iban con él. */
  archivos?: readonly string[];
  /** Es lo último que se dijo, y ya nadie lo está contestando. */
  sinRespuesta?: true;
}

type Lista = readonly ClarificationEntry[];

const ultimoUso = ({ usada, creada }: ClarificationEntry): string => usada || creada || '';

/** Las abiertas que cumplan, la más reciente primero. */
const abiertas = (lista: Lista, cumple: (una: ClarificationEntry) => boolean) =>
  lista
    .filter(una => una.estado === 'abierta' && cumple(una))
    .sort((a, b) => (ultimoUso(a) < ultimoUso(b) ? 1 : -1));

export const delPapel = (
  lista: Lista,
  rubro: unknown,
  papel: unknown,
  ejercicio: string | null = null,
): ClarificationEntry[] =>
  abiertas(
    lista,
    una =>
      !una.pendiente &&
      !una.correccion &&
      (!una.ejercicio || !ejercicio || una.ejercicio === ejercicio) &&
      String(una.rubro) === String(rubro) &&
      una.papel === papel,
  );

export const delPendiente = (lista: Lista, pendiente: string): ClarificationEntry[] =>
  abiertas(lista, una => una.pendiente === pendiente);

export const delCorreccion = (
  lista: Lista,
  correccion: string,
  para: Lado = 'persona',
): ClarificationEntry[] =>
  abiertas(lista, una => una.correccion === correccion && (una.para ?? 'persona') === para);

export const vencidas = (lista: Lista, ahora = Date.now()): ClarificationEntry[] =>
  abiertas(lista, una => Date.parse(ultimoUso(una)) < yaVencio(ahora));

/** El mensaje que trae un renglón de la conversación que guarda Claude Code, o null si no es plática. */
export function mensajeDe(renglon: string): MensajeDeAclaracion | null {
  let dicho: unknown;
  try {
    dicho = JSON.parse(renglon);
  } catch {
    return null;
  }
  if (!esRegistro(dicho) || dicho.isSidechain || dicho.isMeta || dicho.isCompactSummary)
    return null;
  if (deClaudeCode(dicho as unknown as SessionEvent)) return null;
  const { type, message } = dicho as unknown as SessionEvent;
  const textos =
    typeof message?.content === 'string'
      ? [message.content]
      : bloques({ type, ...(message && { message }) }).flatMap(b =>
          b.type === 'text' ? [b.text ?? ''] : [],
        );
  const texto = textos.join('\n').trim();
  // Así empieza lo que el plugin agrega por su cuenta; una cifra, como «<100», la escribe la persona.
  if (!texto || /^<[a-z]/i.test(texto)) return null;
  // Así apunta Claude Code que la persona lo detuvo.
  if (/^\[Request interrupted by user/.test(texto)) return null;
  if (type === 'user') return { quien: 'tuya', texto: comoLoEscribio(texto) };
  return type === 'assistant' ? { quien: 'suya', texto } : null;
}
