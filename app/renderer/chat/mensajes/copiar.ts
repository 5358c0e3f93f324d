// La fila «Copiar» bajo cada respuesta, y el portapapeles de toda la página.
import type { Copia } from '../../../comun/chat/copiar.ts';
import { ver } from '../../../comun/texto/comillas.ts';
import { usarPortapapeles } from '../../piezas/botones/copiar.ts';
import { nodo } from '../../piezas/nodo.ts';
import { varemo } from '../../puente.ts';

const DICE_MS = 1600;

const aBlob = (texto: string, tipo: string) => new Blob([texto], { type: tipo });

/** Lo escribe la página, que sólo puede si tiene el foco. */
async function desdeLaPagina({ texto, html }: Copia): Promise<boolean> {
  try {
    const partes = {
      'text/plain': aBlob(texto, 'text/plain'),
      ...(html && { 'text/html': aBlob(html, 'text/html') }),
    };
    await navigator.clipboard.write([new ClipboardItem(partes)]);
    return true;
  } catch {
    return navigator.clipboard.writeText(texto).then(
      () => true,
      () => false,
    );
  }
}

/** Deja una copia en el portapapeles; contesta si se pudo. */
export async function alPortapapeles(copia: Copia): Promise<boolean> {
  try {
    return (await varemo.escribirPortapapeles(copia)) === true;
  } catch {
    return desdeLaPagina(copia);
  }
}

/** Una fila con su botón. `copia` se pide al picarlo: copia lo que el mensaje dice entonces. */
export function filaCopiar(copia: () => Copia): HTMLElement {
  const fila = nodo('div', 'copiar-fila');
  const boton = nodo('button', 'copiar press');
  const rotulo = nodo('span', '', 'Copiar');
  rotulo.ariaLive = 'polite';
  boton.append(nodo('span', 'trazo copia'), rotulo);
  let reloj: ReturnType<typeof setTimeout> | undefined;

  boton.addEventListener('click', async () => {
    const { texto, html } = copia();
    const copiado = await alPortapapeles({ texto: ver(texto), html: ver(html) });
    clearTimeout(reloj);
    boton.classList.toggle('copiado', copiado);
    boton.classList.toggle('fallo', !copiado);
    rotulo.textContent = copiado ? 'Copiado' : 'No se pudo copiar';
    reloj = setTimeout(() => {
      boton.classList.remove('copiado', 'fallo');
      rotulo.textContent = 'Copiar';
    }, DICE_MS);
  });
  fila.append(boton);
  return fila;
}

/** Los demás botones de copiar de la página usan este mismo portapapeles. */
export const iniciarCopiar = (): void =>
  usarPortapapeles(({ texto, html = '' }) => alPortapapeles({ texto, html }));
