// La fila «Copiar» bajo cada respuesta.
import type { Copia } from '../../../comun/chat/copiar.ts';
import { ver } from '../../../comun/texto/comillas.ts';
import { copiarAlPicar } from '../../piezas/botones/copiar.ts';
import { con, nodo } from '../../piezas/nodo.ts';

/** `copia` se pide al picarla: copia lo que el mensaje dice entonces, como se lee. */
export function filaCopiar(copia: () => Copia): HTMLElement {
  const rotulo = nodo('span', '', 'Copiar');
  rotulo.ariaLive = 'polite';
  const boton = con(nodo('button', 'copiar press'), nodo('span', 'trazo copia'), rotulo);
  const comoSeLee = () => {
    const { texto, html } = copia();
    return { texto: ver(texto), html: ver(html) };
  };
  copiarAlPicar(boton, comoSeLee, rotulo);
  return con(nodo('div', 'copiar-fila'), boton);
}
