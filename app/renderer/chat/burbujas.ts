// Los mensajes de la columna: lo que la persona manda, lo que el asistente contesta y los avisos.
//
//   const burbuja = agregar('tuya', 'Hazme la cédula de bancos');
//   respuesta('Listo: **Bancos** quedó en tu carpeta.');
//
// El texto de `agregar` nunca es marcas; el de `respuesta` es Markdown y también entra como texto.
import { $, nodo } from '../piezas/nodo.ts';

export type ClaseDeBurbuja = 'tuya' | 'suya' | 'aviso';

/** Pone algo al final de la conversación, antes del espacio que deja subir el último mensaje. */
export function alFinal(...nodos: Node[]): void {
  const mensajes = $('#mensajes')!;
  const espacio = mensajes.querySelector(':scope > .espacio-final');
  if (espacio) espacio.before(...nodos);
  else mensajes.append(...nodos);
}

export function agregar(clase: ClaseDeBurbuja, texto: string): HTMLElement {
  const burbuja = nodo('div', `burbuja ${clase}`, texto);
  alFinal(burbuja);
  return burbuja;
}
