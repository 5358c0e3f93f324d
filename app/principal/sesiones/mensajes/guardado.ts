// Lo que se ve en el chat de una auditoría se queda en su carpeta y vuelve a verse al regresar: los
// mensajes y las tarjetas del último mes, nunca los pasos del asistente.
import { existsSync, mkdirSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { esRegistro } from '../../../comun/nucleo/formas.ts';
import type { EntradaDeChat, SavedChatLine } from '../../../comun/sesiones/registros.ts';
import { recortar } from '../../../comun/texto/base.ts';
import { MESES } from '../../../comun/texto/fecha.ts';
import { horaDoce } from '../../../comun/texto/hora.ts';
import { escribirEnteroYa } from '../../nucleo/archivos.ts';
import { agregarYa, desdeElFinal } from '../../nucleo/jsonl.ts';
import { soloNombres } from './espera.ts';

export const MES = 31 * 24 * 60 * 60_000;
export const TOPE_TEXTO = 20_000;
export const TOPE_ENTRADAS = 400;
const TOPE_CONTEXTO = 6000;
const TOPE_MENSAJE = 1500;

const ENCABEZADO =
  '[Varemo] Lo último que platicaste con la persona en esta auditoría, como se ve en su chat de la app. Tu sesión anterior se cerró y ésta es nueva: esto no es un encargo nuevo, es para que sepas de qué hablaban. Lo que vale está en tus archivos (ESTADO_ACTUAL.md, el avance, la ficha y el anclaje): si algo de aquí no coincide con ellos, mandan ellos.';

const cortar = (texto: string, tope: number) =>
  texto.length > tope ? `${recortar(texto, tope)}…` : texto;

/** Un texto como queda en el chat. */
export const comoQueda = (texto: string): string => cortar(texto.trim(), TOPE_TEXTO);

export const ruta = (trabajo: string): string => join(trabajo, '_control', 'chat.jsonl');

/** La entrada como se guarda, o null si no es ninguna. Limpiarla dos veces da lo mismo. */
function limpio(entrada: unknown): EntradaDeChat | null {
  if (!esRegistro(entrada)) return null;
  const { quien, id, texto, adjuntos } = entrada;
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
  };
}

/** Agrega un renglón y lo contesta como quedó; null si no se pudo. */
export function anotar(
  trabajo: string,
  entrada: EntradaDeChat,
  ahora = Date.now(),
): SavedChatLine | null {
  const limpia = limpio(entrada);
  if (!trabajo || !limpia) return null;
  const linea = { t: new Date(ahora).toISOString(), ...limpia } as SavedChatLine;
  try {
    // Si la carpeta de la auditoría no está, no se inventa otra.
    if (!existsSync(trabajo)) return null;
    mkdirSync(dirname(ruta(trabajo)), { recursive: true });
    agregarYa(ruta(trabajo), [linea]);
    return linea;
  } catch {
    return null;
  }
}

const vencio = (t: string, ahora: number) => !(ahora - Date.parse(t) <= MES);

function lineaDe(renglon: string, ahora: number): SavedChatLine | null {
  // La hora va al principio: a lo vencido no hay que leerle lo demás.
  const [, suya] = /^\{"t":"([^"]+)"/.exec(renglon) ?? [];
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

/** Lo que sigue valiendo, y si el archivo trae algo más que eso. */
function vigentes(trabajo: string, ahora: number): { lineas: SavedChatLine[]; sobra: boolean } {
  const lineas = new Map<unknown, SavedChatLine>();
  let sobra = false;
  for (const renglon of desdeElFinal(ruta(trabajo))) {
    if (lineas.size === TOPE_ENTRADAS) {
      sobra = true;
      break;
    }
    const linea = lineaDe(renglon, ahora);
    const llave = linea?.quien === 'tarjeta' ? linea.id : linea;
    // Una tarjeta repetida se queda en su primer lugar.
    const repetida = lineas.delete(llave);
    if (linea) lineas.set(llave, linea);
    if (!linea || repetida) sobra = true;
  }
  return { lineas: [...lineas.values()].reverse(), sobra };
}

export function leer(trabajo: string, ahora = Date.now()): SavedChatLine[] {
  try {
    return vigentes(trabajo, ahora).lineas;
  } catch {
    return [];
  }
}

/** Deja en el archivo sólo lo que se lee de él. Contesta cuántos renglones se fueron. */
export function podar(trabajo: string, ahora = Date.now()): number {
  try {
    const { lineas, sobra } = vigentes(trabajo, ahora);
    if (!sobra) return 0;
    let habia = 0;
    for (const _ of desdeElFinal(ruta(trabajo))) habia++;
    escribirEnteroYa(ruta(trabajo), lineas.map(linea => `${JSON.stringify(linea)}\n`).join(''));
    return habia - lineas.length;
  } catch {
    return 0;
  }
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
    const dicho = [cortar(entrada.texto, TOPE_MENSAJE), archivos].filter(Boolean).join(' ');
    const dicha = `${quien} (${fechaCorta(entrada.t)}): ${dicho}`;
    largo += dicha.length;
    if (largo > tope && dichas.length > 0) break;
    dichas.unshift(dicha);
  }
  return dichas.length > 0 ? [ENCABEZADO, ...dichas].join('\n\n') : null;
}
