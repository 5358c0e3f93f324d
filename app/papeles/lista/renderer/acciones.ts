// Los botones que le piden algo de un papel al asistente. El mismo papel lleva la misma clave en todas
// las listas: pedido en una, se ve «Pedido» en todas.

import { botonPedir } from '../../../asistente/chat/renderer/pedidos/pedir.ts';
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import { nombreDeRubro } from '../../../cimientos/panel/renderer/rubro.ts';
import { preguntaDe } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { llevaDeInstruir, llevaHacerlo } from '../../../fila/tablero/renderer/lleva.ts';
import { quePedirle } from '../comun/falta.ts';
import * as pedidos from '../comun/pedidos.ts';
import { claveDePapel } from './renglon.ts';

/**
 * Lo que se pide de varios queda pedido de cada uno: en otra lista pueden ir solos. Su pregunta lleva la clave de la tarjeta,
 * y sigue abierta aunque entre otro papel.
 */
export const deEstos = (que: string, papeles: readonly Papel[]): string[] =>
  papeles.map(papel => `${que}-${claveDePapel(papel)}`);

export const claveDeInstruir = (papel: Papel): string => `instruir-${claveDePapel(papel)}`;

export function botonInstruir(papel: Papel): HTMLElement {
  const { nombre, rubro } = papel;
  const pedido = pedidos.instruir(papel, nombreDeRubro(rubro));
  return botonPedir('Instruir', claveDeInstruir(papel), {
    ...pedido,
    de: [papel],
    pregunta: () =>
      preguntaDe('instruir', { nombre, visible: pedido.visible, lleva: llevaDeInstruir() }),
  });
}

export function botonAdelantar(papel: Papel): HTMLElement {
  const pedido = pedidos.adelantar(papel, nombreDeRubro(papel.rubro));
  return botonPedir('Adelantarlo', `adelantar-${claveDePapel(papel)}`, {
    ...pedido,
    de: [papel],
    pregunta: () =>
      preguntaDe('adelantarlo', { visible: pedido.visible, lleva: llevaHacerlo(papel) }),
  });
}

export const botonAdelantarlos = (papeles: readonly Papel[], tarjeta: string): HTMLElement =>
  botonPedir('Adelantarlos', deEstos('adelantar', papeles), {
    ...pedidos.adelantarVarios(papeles),
    de: papeles,
    claveDePregunta: tarjeta,
    pregunta: 'adelantarlos',
  });

export function botonAlCliente(papeles: readonly Papel[], tarjeta: string): HTMLElement {
  const que = quePedirle(papeles[0]!.nota);
  return botonPedir('Pedirlo al cliente', deEstos('cliente', papeles), {
    ...pedidos.pedirAlCliente(papeles, que),
    alCliente: true,
    claveDePregunta: tarjeta,
    pregunta: 'clienteFalta',
    datos: { que },
  });
}
