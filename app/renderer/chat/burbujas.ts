// Los mensajes de la columna: lo que la persona manda, lo que el asistente contesta y los avisos.
//
//   const burbuja = agregar('tuya', 'Hazme la cédula de bancos');
//   respuesta('Listo: **Bancos** quedó en tu carpeta.');
//
// El texto de `agregar` nunca es marcas; el de `respuesta` es Markdown y también entra como texto.
import { paraCopiar } from '../../comun/chat/copiar.ts';
import { $, nodo } from '../piezas/nodo.ts';
import { filaCopiar } from './copiar.ts';
import { pintarFlecha } from './lugar.ts';
import { conLugares, formatear } from './markdown.ts';

export type ClaseDeBurbuja = 'tuya' | 'suya' | 'aviso';

export const nuevaBurbuja = (clase: ClaseDeBurbuja, texto = ''): HTMLElement =>
  nodo('div', `burbuja ${clase}`, texto);

/** Pone algo al final de la conversación, antes del espacio que deja subir el último mensaje. */
export function alFinal(...nodos: Node[]): void {
  const mensajes = $('#mensajes')!;
  const espacio = mensajes.lastElementChild;
  if (espacio?.matches('.espacio-final')) espacio.before(...nodos);
  else mensajes.append(...nodos);
  pintarFlecha();
}

export function agregar(clase: ClaseDeBurbuja, texto: string): HTMLElement {
  const burbuja = nuevaBurbuja(clase, texto);
  alFinal(burbuja);
  return burbuja;
}

/** Una respuesta del asistente, con su «Copiar»: `ponerla` la deja en su lugar antes de medirla. */
export function respuesta(
  texto: string,
  ponerla: (...nodos: Node[]) => void = alFinal,
): HTMLElement {
  const burbuja = nuevaBurbuja('suya');
  ponerla(
    burbuja,
    filaCopiar(() => paraCopiar(conLugares(texto))),
  );
  formatear(burbuja, texto);
  return burbuja;
}
