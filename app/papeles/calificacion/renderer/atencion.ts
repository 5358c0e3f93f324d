// Pedirle al asistente que califique papeles que ya terminaron, y cuáles está atendiendo.

import {
  alCambiarPedidos,
  marcarPedidos,
  pedidosTarjeta,
} from '../../../asistente/chat/renderer/pedidos/pedir.ts';
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import { repintarVisor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { claveDePapel } from '../../lista/renderer/renglon.ts';
import { mensajeCalificar } from '../comun/pedir.ts';

export const claveDeCalificar = (papel: Papel): string => `${claveDePapel(papel)}|por_calificar`;

/** Se pidió y todavía se atiende, también al volver de otra auditoría. */
const seAtiende = (papel: Papel): boolean =>
  papel.corrida !== undefined && pedidosTarjeta.has(claveDeCalificar(papel));

/** Las corridas que se pidió calificar y todavía se atienden. */
export const calificandose = (papeles: readonly Papel[]): string[] =>
  papeles.filter(seAtiende).map(({ corrida }) => corrida!);

export const faltanDeCalificar = (papeles: readonly Papel[]): Papel[] =>
  papeles.filter(papel => papel.estado === 'por_calificar' && !seAtiende(papel));

export function pedidoDeCalificar(papeles: readonly Papel[]) {
  const { texto, visible } = mensajeCalificar(papeles, visor?.avance?.rubros ?? []);
  return { pedido: texto, visible };
}

/** Con `siguen` en falso no le llegaron: se pueden volver a pedir. */
export const anotarPedidos = (
  en: Trabajo,
  papeles: readonly Papel[],
  como?: { siguen: boolean },
): void => marcarPedidos(en, papeles.map(claveDeCalificar), como);

alCambiarPedidos(
  clave => clave.endsWith('|por_calificar'),
  () => repintarVisor('avance'),
);
