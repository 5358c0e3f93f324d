// La conversación guardada, sobre el saludo. Lo último se pinta en seguida; lo de más arriba, conforme
// la persona sube: una plática de meses abre igual de rápido que una de ayer.
import { diaDelChat } from '../../comun/chat/guardado.ts';
import type { SavedChatLine, TarjetaDePregunta } from '../../comun/sesiones/registros.ts';
import { nodo } from '../piezas/nodo.ts';
import { chipsDe } from './adjuntos.ts';
import { nuevaBurbuja } from './burbujas.ts';
import { alReiniciar, cambiar } from './estado.ts';
import { enLote } from './markdown.ts';
import { respuesta } from './respuesta.ts';
import { vecinosDelChat } from './vecinos.ts';

/** Lo que se pinta de una vez: lo que cabe en una pantalla grande y un poco más. */
const TANDA = 24;
/** Desde cuántas pantallas antes de llegar arriba se pinta la siguiente. */
const PANTALLAS_ANTES = 2;

type Pieza = { dia: string } | SavedChatLine;

interface Historia {
  piezas: readonly Pieza[];
  tarjetas: ReadonlyMap<string, TarjetaDePregunta>;
  /** Las de antes de ésta todavía no se pintan. */
  desde: number;
  /** Lo primero que ya está pintado. */
  primero: Element;
}

let historia: Historia | null = null;

function conDias(lineas: readonly SavedChatLine[]): Pieza[] {
  const piezas: Pieza[] = [];
  let ultimo = '';
  const ponerDia = (dia: string) => {
    if (dia && dia !== ultimo) piezas.push({ dia });
    ultimo = dia || ultimo;
  };
  for (const linea of lineas) {
    ponerDia(diaDelChat(linea.t));
    piezas.push(linea);
  }
  // El saludo siempre es de hoy.
  if (lineas.length > 0) ponerDia('Hoy');
  return piezas;
}

function pintar(
  pieza: Pieza,
  tarjetas: Historia['tarjetas'],
  poner: (...nodos: Node[]) => void,
): void {
  if ('dia' in pieza) poner(nodo('p', 'dia-del-chat', pieza.dia));
  else if (pieza.quien === 'tarjeta')
    poner(...(vecinosDelChat.tarjeta?.(tarjetas.get(pieza.id)!) ?? []));
  else if (pieza.quien === 'asistente') respuesta(pieza.texto, poner);
  else {
    const burbuja = nuevaBurbuja('tuya', pieza.texto);
    if (pieza.adjuntos?.length) burbuja.append(chipsDe(pieza.adjuntos));
    poner(burbuja);
  }
}

/** Pinta hacia arriba hasta la pieza que se diga. */
function pintarHasta(hasta: number): void {
  if (!historia) return;
  const { piezas, tarjetas, desde, primero } = historia;
  const antes: Node[] = [];
  const poner = (...nodos: Node[]) => {
    antes.push(...nodos);
    primero.before(...nodos);
  };
  enLote(() => {
    for (const pieza of piezas.slice(hasta, desde)) pintar(pieza, tarjetas, poner);
  });
  historia.desde = hasta;
  historia.primero = (antes[0] as Element | undefined) ?? primero;
  if (hasta === 0) historia = null;
}

/** La persona sube: pinta lo que sigue sin mover lo que lee. */
export function pintarMas(mensajes: HTMLElement): void {
  if (!historia || mensajes.scrollTop > mensajes.clientHeight * PANTALLAS_ANTES) return;
  const referencia = historia.primero as HTMLElement;
  const donde = referencia.offsetTop;
  pintarHasta(Math.max(0, historia.desde - TANDA));
  mensajes.scrollTop += referencia.offsetTop - donde;
}

/** Pinta lo guardado antes de `saludo` y contesta cuántos renglones son. */
export function pintarConversacion(
  lineas: readonly SavedChatLine[],
  preguntas: readonly TarjetaDePregunta[],
  saludo: Element,
): number {
  const tarjetas = new Map(preguntas.map(pregunta => [pregunta.id, pregunta]));
  // La pregunta se quitó, o es de otro ejercicio.
  const visibles = lineas.filter(linea => linea.quien !== 'tarjeta' || tarjetas.has(linea.id));
  const ultima = visibles.at(-1);
  if (!ultima) return 0;
  const piezas = conDias(visibles);
  historia = { piezas, tarjetas, desde: piezas.length, primero: saludo };
  // Una pregunta que ya se ve en el chat se acomoda en su lugar, por arriba que esté.
  const yaSeVen = new Set(vecinosDelChat.tarjetasEnElChat?.());
  const primera = piezas.findIndex(p => 'quien' in p && p.quien === 'tarjeta' && yaSeVen.has(p.id));
  const tanda = Math.max(0, piezas.length - TANDA);
  pintarHasta(primera < 0 ? tanda : Math.min(primera, tanda));
  cambiar({ ultimaRestaurada: ultima.quien === 'asistente' ? ultima.texto.trim() : null });
  return visibles.length;
}

alReiniciar(() => {
  historia = null;
});
