// Pedirle al asistente que califique papeles que ya terminaron, y cuáles está atendiendo.

import { avisarCambio } from '../../../asistente/chat/renderer/estado.ts';
import { alSoltarPedidos, pedidosTarjeta } from '../../../asistente/chat/renderer/pedidos/pedir.ts';
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import { repintarVisor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { claveDePapel } from '../../lista/renderer/renglon.ts';
import { mensajeCalificar } from '../comun/pedir.ts';

/** Las corridas que se pidió calificar y todavía se atienden. */
const enAtencion = new Set<string>();

export const calificandose = (): string[] => [...enAtencion];

export const claveDeCalificar = (papel: Papel): string => `${claveDePapel(papel)}|por_calificar`;

export const faltanDeCalificar = (papeles: readonly Papel[]): Papel[] =>
  papeles.filter(
    ({ estado, corrida }) => estado === 'por_calificar' && !enAtencion.has(String(corrida)),
  );

export function pedidoDeCalificar(papeles: readonly Papel[]) {
  const { texto, visible } = mensajeCalificar(papeles, visor?.avance?.rubros ?? []);
  return { pedido: texto, visible };
}

export function anotarPedidos(papeles: readonly Papel[]): void {
  for (const papel of papeles) {
    if (papel.corrida) enAtencion.add(String(papel.corrida));
    pedidosTarjeta.add(claveDeCalificar(papel));
  }
  avisarCambio();
  repintarVisor('avance');
}

/** No le llegaron: se pueden volver a pedir. */
export function soltarCalificaciones(papeles: readonly Papel[]): void {
  for (const papel of papeles) {
    enAtencion.delete(String(papel.corrida));
    pedidosTarjeta.delete(claveDeCalificar(papel));
  }
  avisarCambio();
  repintarVisor('avance');
}

alSoltarPedidos(() => {
  if (enAtencion.size === 0) return;
  enAtencion.clear();
  repintarVisor('avance');
});
