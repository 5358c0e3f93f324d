// Lo que se ve en el chat de una auditoría se queda en su carpeta y vuelve a verse al regresar: los
// mensajes y las tarjetas del último mes, nunca los pasos del asistente.
import { join } from 'node:path';
import * as cuadernos from '../../../../cimientos/carpetas/principal/cuadernos.ts';
import { Falta, NoContesta } from '../../../../cimientos/carpetas/principal/puerta.ts';
import { esRegistro } from '../../../../cimientos/nucleo/comun/formas.ts';
import { comoEmpieza } from '../../../../cimientos/texto/comun/base.ts';
import { MESES } from '../../../../cimientos/texto/comun/fecha.ts';
import { horaDoce } from '../../../../cimientos/texto/comun/hora.ts';
import type { EntradaDeChat, SavedChatLine } from '../../comun/registros.ts';
import { soloNombres } from './espera.ts';

const DIA = 24 * 60 * 60_000;
export const MES = 31 * DIA;
export const TOPE_TEXTO = 20_000;
export const TOPE_ENTRADAS = 400;
const TOPE_CONTEXTO = 6000;
const TOPE_MENSAJE = 1500;
const TOPE_NOTA = 300;

const ENCABEZADO =
  '[Varemo] Lo último que platicaste con la persona en esta auditoría, como se ve en su chat de la app. Tu sesión anterior se cerró y ésta es nueva: esto no es un encargo nuevo, es para que sepas de qué hablaban. Lo que vale está en tus archivos (ESTADO_ACTUAL.md, el avance, la ficha y el anclaje): si algo de aquí no coincide con ellos, mandan ellos.';
/** Quien contestó una tarjeta la ve cerrada: no tiene cómo pedirlo otra vez. */
const SIN_CONTESTAR =
  'Lo último que dijo la persona no lo alcanzaste a contestar. Si es la respuesta a algo que le preguntaste, ya lo decidió: en cuanto te escriban, aplícala primero. Lo demás, sólo si lo vuelve a pedir.';

/** Un texto como queda en el chat. */
export const comoQueda = (texto: string): string => comoEmpieza(texto.trim(), TOPE_TEXTO);

export const ruta = (trabajo: string): string => join(trabajo, '_control', 'chat.jsonl');

/** La entrada como se guarda, o null si no es ninguna. Limpiarla dos veces da lo mismo. */
function limpio(entrada: unknown): EntradaDeChat | null {
  if (!esRegistro(entrada)) return null;
  const { quien, id, texto, adjuntos, nota } = entrada;
  if (quien === 'tarjeta')
    return typeof id === 'string' && /^[A-Z]?\d{1,6}$/.test(id) ? { quien, id } : null;
  if ((quien !== 'persona' && quien !== 'asistente') || typeof texto !== 'string') return null;
  const dicho = comoQueda(texto);
  const nombres = Array.isArray(adjuntos) ? soloNombres(adjuntos) : [];
  // Unos archivos sin nada escrito también son un mensaje.
  if (!dicho && nombres.length === 0) return null;
  return {
    quien,
    texto: dicho,
    ...(nombres.length > 0 && { adjuntos: nombres }),
    ...(typeof nota === 'string' && nota && { nota: comoEmpieza(nota, TOPE_NOTA) }),
  };
}

/** Cuántos renglones vencidos seguidos dicen que más atrás también lo están. */
const BASTAN = 20;
/** Lo de siempre cabe en un trozo; de uno muy largo se trae sólo lo que se va a leer. */
const TROZO = 512 * 1024;

/** Trae el chat de su carpeta: hay que hacerlo antes de leerlo o de podarlo. */
export async function traer(trabajo: string, ahora = Date.now()): Promise<void> {
  // Con algo suyo sin poder guardarse ya no llega más: se sigue con lo que haya.
  for (let bytes = TROZO; bytes < Number.MAX_SAFE_INTEGER; bytes *= 8) {
    try {
      await cuadernos.traer(ruta(trabajo), bytes);
    } catch (error) {
      // Sin su carpeta no hay asistente; con sólo este archivo dañado, sí.
      if (error instanceof Falta || error instanceof NoContesta) throw error;
      return cuadernos.seguirSin(ruta(trabajo));
    }
    const chat = cuadernos.leer(ruta(trabajo));
    if (!chat || chat.completo || vigentes(trabajo, ahora).basta) return;
  }
}

/** Agrega un renglón y lo contesta como quedó; null si no es ninguno. */
export function anotar(
  trabajo: string,
  entrada: EntradaDeChat,
  ahora = Date.now(),
): SavedChatLine | null {
  const limpia = limpio(entrada);
  if (!trabajo || !limpia) return null;
  const linea = { t: new Date(ahora).toISOString(), ...limpia } as SavedChatLine;
  cuadernos.agregar(ruta(trabajo), [linea]);
  return linea;
}

const vencio = (t: string, ahora: number) => !(ahora - Date.parse(t) <= MES);

/** La hora va al principio: a lo vencido no hay que leerle lo demás. */
const horaDe = (renglon: string): string | undefined => /^\{"t":"([^"]+)"/.exec(renglon)?.[1];

function lineaDe(renglon: string, ahora: number): SavedChatLine | null {
  const suya = horaDe(renglon);
  if (suya && vencio(suya, ahora)) return null;
  try {
    const leido = JSON.parse(renglon);
    const limpia = limpio(leido);
    if (!limpia || typeof leido.t !== 'string' || vencio(leido.t, ahora)) return null;
    return { t: leido.t, ...limpia } as SavedChatLine;
  } catch {
    return null;
  }
}

/** Los renglones que hay aquí, del último al primero. */
function renglones({ texto, completo }: { texto: string; completo: boolean }): string[] {
  const todos = texto.split('\n');
  // De uno traído en parte, el primero viene cortado.
  if (!completo) todos.shift();
  return todos.filter(Boolean).reverse();
}

interface Vigentes {
  lineas: SavedChatLine[];
  /** El archivo trae algo más que eso. */
  sobra: boolean;
  /** Más atrás ya no hay nada que leer. */
  basta: boolean;
}

const loQueHay = (trabajo: string) =>
  cuadernos.leer(ruta(trabajo)) ?? { texto: '', completo: true };

function vigentes(
  trabajo: string,
  ahora: number,
  todos: readonly string[] = renglones(loQueHay(trabajo)),
): Vigentes {
  const { completo } = loQueHay(trabajo);
  const lineas = new Map<string, SavedChatLine>();
  let sobra = !completo;
  let basta = completo;
  /** Los más viejos, seguidos. */
  let vencidos = 0;
  for (const renglon of todos) {
    if (lineas.size === TOPE_ENTRADAS) {
      sobra = basta = true;
      break;
    }
    const linea = lineaDe(renglon, ahora);
    // Uno que se escribió dos veces, porque la primera pareció fallar, es el mismo.
    const llave = linea?.quien === 'tarjeta' ? linea.id : renglon;
    // Una tarjeta repetida se queda en su primer lugar.
    const repetida = lineas.delete(llave);
    if (linea) lineas.set(llave, linea);
    if (!linea || repetida) sobra = true;
    const hora = horaDe(renglon);
    if (hora) vencidos = vencio(hora, ahora) ? vencidos + 1 : 0;
  }
  // Unos cuantos pudieron decirse con el reloj atrasado, antes de que la compu lo corrigiera.
  basta ||= vencidos >= BASTAN;
  return { lineas: [...lineas.values()].reverse(), sobra, basta };
}

export const leer = (trabajo: string, ahora = Date.now()): SavedChatLine[] =>
  vigentes(trabajo, ahora).lineas;

/** Algo suyo ya no se entiende: el archivo se cortó, y a lo que se ve le falta una parte. */
export const leFalta = (trabajo: string): boolean =>
  renglones(loQueHay(trabajo)).some(renglon => {
    try {
      JSON.parse(renglon);
      return false;
    } catch {
      return true;
    }
  });

/**
 * Los que caben en un mes de plática, del último hacia atrás. De uno a otro pasa a lo más un día: con el reloj de la compu
 * adelantado semanas, lo de ayer todavía vale.
 */
function delMes(todos: readonly string[], ahora: number): readonly string[] {
  let [pasaron, antes] = [0, ahora];
  const sobran = todos.findIndex(renglon => {
    const t = Date.parse(horaDe(renglon) ?? '');
    if (Number.isNaN(t)) return false;
    pasaron += Math.min(Math.max(antes - t, 0), DIA);
    antes = t;
    return pasaron > MES;
  });
  return sobran < 0 ? todos : todos.slice(0, sobran);
}

/** Quita del archivo lo que ya no se lee de él. Contesta cuántos renglones se fueron. */
export function podar(trabajo: string, ahora = Date.now()): number {
  const todos = renglones(loQueHay(trabajo));
  const suyos = delMes(todos, ahora);
  const { lineas, sobra, basta } = vigentes(trabajo, Number.NEGATIVE_INFINITY, suyos);
  const seVan = todos.length - lineas.length;
  // De uno que no llegó completo, lo de más atrás todavía vale.
  if (!(sobra || seVan > 0) || !(basta || suyos.length < todos.length)) return 0;
  cuadernos.poner(ruta(trabajo), lineas.map(linea => `${JSON.stringify(linea)}\n`).join(''));
  return seVan;
}

/** Un momento en pocas palabras: «27 oct, 3:05 p. m.». */
export function fechaCorta(iso: string): string {
  const fecha = new Date(iso);
  if (Number.isNaN(fecha.getTime())) return '';
  return `${fecha.getDate()} ${MESES[fecha.getMonth()]!.slice(0, 3)}, ${horaDoce(fecha)}`;
}

/** Lo último que se platicó, para las instrucciones de una sesión nueva. */
export function contexto(entradas: readonly SavedChatLine[], tope = TOPE_CONTEXTO): string | null {
  const dichas: string[] = [];
  let largo = 0;
  for (const entrada of entradas.toReversed()) {
    if (entrada.quien === 'tarjeta') continue;
    const quien = entrada.quien === 'persona' ? 'La persona' : 'Tú';
    const archivos = entrada.adjuntos ? `(Subí ${entrada.adjuntos.join(', ')})` : '';
    const dicho = [comoEmpieza(entrada.texto, TOPE_MENSAJE), archivos].filter(Boolean).join(' ');
    // De qué año era, o si no lo pidió ella.
    const cuando = [fechaCorta(entrada.t), entrada.nota].filter(Boolean).join(' · ');
    const dicha = `${quien} (${cuando}): ${dicho}`;
    largo += dicha.length;
    if (largo > tope && dichas.length > 0) break;
    dichas.unshift(dicha);
  }
  if (dichas.length === 0) return null;
  const falta = entradas.at(-1)?.quien === 'persona' ? [SIN_CONTESTAR] : [];
  return [ENCABEZADO, ...dichas, ...falta].join('\n\n');
}
