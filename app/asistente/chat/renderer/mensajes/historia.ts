// La conversación guardada, sobre el saludo y con sus días.

import type { SavedChatLine } from '../../../sesiones/comun/registros.ts';
import type { Tarjeta } from '../../../sesiones/comun/tarjeta.ts';
import { diaDelChat } from '../../comun/guardado.ts';
import { chipsDe } from '../caja/adjuntos.ts';
import { cambiar } from '../estado.ts';
import { vecinosDelChat } from '../vecinos.ts';
import { nuevaBurbuja } from './burbujas.ts';
import { renglonDeDia } from './dias.ts';
import { renglonDeMarca } from './marcas.ts';
import { pintarPorPartes } from './porpartes.ts';
import { respuesta } from './respuesta.ts';

/** Un día, por el momento de lo primero que se dijo en él; o un renglón guardado. */
type Pieza = { dia: string } | SavedChatLine;

function conDias(lineas: readonly SavedChatLine[], ultimo: string): Pieza[] {
  const piezas: Pieza[] = [];
  let anterior = ultimo;
  const ponerDia = (momento: string) => {
    const dia = diaDelChat(momento);
    if (!dia || dia === anterior) return;
    piezas.push({ dia: momento });
    anterior = dia;
  };
  for (const linea of lineas) {
    ponerDia(linea.t);
    piezas.push(linea);
  }
  // El saludo siempre es de hoy.
  ponerDia(new Date().toISOString());
  return piezas;
}

function nodosDe(
  pieza: Pieza,
  tarjetas: ReadonlyMap<string, Tarjeta>,
  poner: (...nodos: Node[]) => void,
): void {
  if ('dia' in pieza) poner(renglonDeDia(pieza.dia));
  else if (pieza.quien === 'tarjeta')
    poner(...(vecinosDelChat.tarjeta?.(tarjetas.get(pieza.id)!) ?? []));
  else if (pieza.quien === 'asistente') respuesta(pieza.texto, poner);
  else {
    const burbuja = nuevaBurbuja('tuya', pieza.texto);
    if (pieza.adjuntos?.length) burbuja.append(chipsDe(pieza.adjuntos));
    poner(burbuja, ...(pieza.nota ? [renglonDeMarca(pieza.nota)] : []));
  }
}

/** Pinta lo guardado antes de `saludo` y contesta cuántos mensajes son. Si `sigue`, lo de antes ya se ve. */
export function pintarConversacion(
  lineas: readonly SavedChatLine[],
  preguntas: readonly Tarjeta[],
  saludo: HTMLElement,
  { sigue = false } = {},
): number {
  const tarjetas = new Map(preguntas.map(pregunta => [pregunta.id, pregunta]));
  // Sin su pregunta, la tarjeta se quitó o es de otro ejercicio.
  const visibles = lineas.filter(linea => linea.quien !== 'tarjeta' || tarjetas.has(linea.id));
  const ultima = visibles.at(-1);
  if (!ultima) return 0;
  const piezas = conDias(visibles, sigue ? 'Hoy' : '');
  if (sigue)
    for (const pieza of piezas) nodosDe(pieza, tarjetas, (...nodos) => saludo.before(...nodos));
  else pintarPorPartes(piezas.length, (i, poner) => nodosDe(piezas[i]!, tarjetas, poner), saludo);
  cambiar({ ultimaRestaurada: ultima.quien === 'asistente' ? ultima.texto.trim() : null });
  return visibles.length;
}
