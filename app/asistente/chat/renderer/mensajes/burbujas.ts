// Los mensajes de la columna: lo que la persona manda, lo que el asistente contesta y los avisos. Su
// texto nunca es marcas; lo que el asistente escribe con formato lo pone `respuesta`.
import { $, nodo } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { siEsOtroDia } from './dias.ts';
import { pintarFlecha } from './lugar.ts';

export type ClaseDeBurbuja = 'tuya' | 'suya' | 'aviso';

export const nuevaBurbuja = (clase: ClaseDeBurbuja, texto = ''): HTMLElement =>
  nodo('div', `burbuja ${clase}`, texto);

/** Pone algo al final de la conversación, antes del espacio que deja subir el último mensaje. */
export function alFinal(...nodos: Node[]): void {
  const mensajes = $('#mensajes')!;
  const espacio = mensajes.lastElementChild;
  const nuevos = [...siEsOtroDia(), ...nodos];
  if (espacio?.matches('.espacio-final')) espacio.before(...nuevos);
  else mensajes.append(...nuevos);
  pintarFlecha();
}

export function agregar(clase: ClaseDeBurbuja, texto: string): HTMLElement {
  const burbuja = nuevaBurbuja(clase, texto);
  alFinal(burbuja);
  return burbuja;
}
