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

export const claveDeInstruir = (papel: Papel): string => `instruir-${claveDePapel(papel)}`;

export function botonInstruir(papel: Papel): HTMLElement {
  const { nombre, rubro } = papel;
  const pedido = pedidos.instruir(papel, nombreDeRubro(rubro));
  return botonPedir('Instruir', claveDeInstruir(papel), {
    ...pedido,
    pregunta: () =>
      preguntaDe('instruir', { nombre, visible: pedido.visible, lleva: llevaDeInstruir() }),
  });
}

export function botonAdelantar(papel: Papel): HTMLElement {
  const pedido = pedidos.adelantar(papel, nombreDeRubro(papel.rubro));
  return botonPedir('Adelantarlo', `adelantar-${claveDePapel(papel)}`, {
    ...pedido,
    pregunta: () =>
      preguntaDe('adelantarlo', { visible: pedido.visible, lleva: llevaHacerlo(papel) }),
  });
}

export const botonAdelantarlos = (papeles: readonly Papel[], clave: string): HTMLElement =>
  botonPedir('Adelantarlos', clave, {
    ...pedidos.adelantarVarios(papeles),
    pregunta: 'adelantarlos',
  });

export function botonAlCliente(papeles: readonly Papel[], clave: string): HTMLElement {
  const que = quePedirle(papeles[0]!.nota);
  return botonPedir('Pedirlo al cliente', clave, {
    ...pedidos.pedirAlCliente(papeles, que),
    pregunta: 'clienteFalta',
    datos: { que },
  });
}
