// Una respuesta del asistente: su mensaje pintado y, debajo, con qué copiarlo.
import { paraCopiar } from '../../comun/copiar.ts';
import { comoSeVe, formatearPorPartes } from '../texto/markdown.ts';
import { alFinal, nuevaBurbuja } from './burbujas.ts';
import { filaCopiar } from './copiar.ts';
import { pintarFlecha } from './lugar.ts';

/** `ponerla` la deja en su lugar antes de pintarla: ahí se mide. */
export function respuesta(
  texto: string,
  ponerla: (...nodos: Node[]) => void = alFinal,
): HTMLElement {
  const burbuja = nuevaBurbuja('suya');
  ponerla(
    burbuja,
    filaCopiar(() => paraCopiar(comoSeVe(texto))),
  );
  formatearPorPartes(burbuja, texto, pintarFlecha);
  return burbuja;
}
