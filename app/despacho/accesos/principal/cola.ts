// Lo que esta compu tiene por contarle al despacho: qué auditorías se abrieron aquí, y cuándo. No lleva datos del
// cliente: sólo huellas, la hora y cómo se llama la compu.
import { randomBytes } from 'node:crypto';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { HORA, MINUTO } from '../../../cimientos/nucleo/principal/reloj.ts';

const DIA = 24 * HORA;
/** Abrirla varias veces en una hora es una sola. */
const JUNTA = HORA;
const TOPE = 1000;
export const LOTE = 200;
/** Seis años, lo mismo que la nube. */
const GUARDA = 2192 * DIA;
/** Lo más que espera lo que la nube todavía no puede anotar. */
const ESPERA = 7 * DIA;
/** Mientras pide esperar, se le vuelve a mandar a 1, 2, 4, 8, 10, 10… minutos. */
export const PAUSA = MINUTO;
export const PAUSA_MAX = 10 * MINUTO;

export interface AccessEvent {
  /** Sólo lo distingue aquí: nunca viaja. */
  id: string;
  que: 'abrio' | 'borro';
  /** La huella de la empresa, y la de la compu que la lleva. */
  empresa: string;
  compu: string;
  cuando: string;
  nombre_compu?: string;
}

export const esHuella = (valor: unknown) =>
  typeof valor === 'string' && /^[\da-f]{32}$/.test(valor);

export const esEvento = (uno: unknown): uno is AccessEvent =>
  esRegistro(uno) &&
  (uno.que === 'abrio' || uno.que === 'borro') &&
  esHuella(uno.empresa) &&
  esHuella(uno.compu) &&
  !Number.isNaN(Date.parse(String(uno.cuando)));

/** Lo que haya sano en el archivo. */
export const eventosDe = (leido: unknown): AccessEvent[] =>
  esRegistro(leido) && Array.isArray(leido.eventos) ? leido.eventos.filter(esEvento) : [];

/** Cómo se llama una compu, por el nombre que tiene en su red. */
export const nombreDeCompu = (enLaRed: string): string =>
  enLaRed
    .replace(/\.(?:local|lan|home)$/i, '')
    .replace(/[-_]+/g, ' ')
    .trim()
    .slice(0, 60) || 'Una compu';

export function agregar(
  antes: readonly AccessEvent[],
  nuevo: Omit<AccessEvent, 'id' | 'cuando'> & { cuando?: string },
  ahora: number,
): AccessEvent[] {
  const evento: AccessEvent = {
    id: randomBytes(6).toString('hex'),
    ...nuevo,
    cuando: nuevo.cuando ?? new Date(ahora).toISOString(),
  };
  const hora = Date.parse(evento.cuando);
  const quedan = antes.filter(({ cuando }) => ahora - Date.parse(cuando) < GUARDA);
  const esElMismo = ({ que, empresa, compu, cuando }: AccessEvent) =>
    que === evento.que &&
    empresa === evento.empresa &&
    compu === evento.compu &&
    Math.abs(Date.parse(cuando) - hora) < JUNTA;
  if (!esEvento(evento) || quedan.some(esElMismo)) return quedan;
  return [...quedan, evento].slice(-TOPE);
}

/** Cómo le fue a un lote. */
export type Salida =
  /** Los que la nube todavía no puede anotar, por su lugar. */
  | { esperan: number[] }
  /** Tal como van, nunca los va a recibir. */
  | 'no sirven'
  | 'sin red'
  | 'falló';

/** Los que ya no se vuelven a mandar. */
export function losMandados(
  lote: readonly AccessEvent[],
  salida: Salida,
  ahora: number,
): AccessEvent[] {
  if (salida === 'sin red' || salida === 'falló') return [];
  if (salida === 'no sirven') return [...lote];
  return lote.filter(
    ({ cuando }, lugar) => !salida.esperan.includes(lugar) || ahora - Date.parse(cuando) > ESPERA,
  );
}
