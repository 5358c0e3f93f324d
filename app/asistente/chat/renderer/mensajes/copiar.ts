// La fila «Copiar» bajo cada respuesta.

import { copiarAlPicar } from '../../../../cimientos/piezas/renderer/botones/copiar.ts';
import { con, nodo } from '../../../../cimientos/piezas/renderer/nodo.ts';
import type { Copia } from '../../comun/copiar.ts';

/** `copia` se pide al picarla: copia lo que el mensaje dice entonces. */
export function filaCopiar(copia: () => Copia): HTMLElement {
  const rotulo = nodo('span', '', 'Copiar');
  const boton = con(nodo('button', 'copiar press'), nodo('span', 'trazo copia'), rotulo);
  const fila = con(nodo('div', 'copiar-fila'), boton);
  // Quien oye la conversación no oye «Copiar» tras cada mensaje: sólo cómo quedó lo que copió.
  fila.ariaLive = 'off';
  boton.addEventListener('click', () => {
    rotulo.ariaLive = 'polite';
  });
  copiarAlPicar(boton, copia, rotulo);
  return fila;
}
