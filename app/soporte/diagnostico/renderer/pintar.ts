// Un diagnóstico como lo lee la persona: justo lo que sale, y nada más.
import { con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import type { DiagnosticPreview } from '../comun/registros.ts';

const LISTAS = {
  preparar: 'Lo último de la preparación',
  app: 'Lo último que pasó en la app',
  actualizador: 'Lo último del actualizador',
  shipit: 'Lo último de la instalación en la Mac',
  corrida: 'Lo último de la corrida',
} as const;

function pliegue(titulo: string, renglones: readonly string[]): HTMLElement {
  const cuantos = renglones.length === 1 ? '1 renglón' : `${renglones.length} renglones`;
  const dicho = nodo('pre', 'tal-cual', renglones.join('\n'));
  dicho.tabIndex = 0;
  return con(
    nodo('details', 'como-funciona'),
    nodo('summary', '', `${titulo} (${cuantos})`),
    dicho,
  );
}

export function pintarDiagnostico(contenedor: HTMLElement, previa: DiagnosticPreview): void {
  const filas = previa.filas.flatMap(([rotulo, valor]) => [
    nodo('dt', '', rotulo),
    nodo('dd', 'tal-cual', valor),
  ]);
  const listas = Object.entries(LISTAS) as [keyof typeof LISTAS, string][];
  contenedor.replaceChildren();
  con(
    contenedor,
    previa.falla && nodo('p', 'diagnostico-falla tal-cual', previa.falla),
    filas.length > 0 && con(nodo('dl', 'diagnostico-datos'), ...filas),
    ...listas.map(([cual, titulo]) => previa[cual].length > 0 && pliegue(titulo, previa[cual])),
    previa.nota && nodo('p', 'nota chica', previa.nota),
  );
}

/** Un folio se copia y se dicta: nada lo cambia ni lo parte. */
export const elFolio = (folio: string): HTMLElement => nodo('b', 'folio tal-cual', folio);

/** «Recibido, D-7F3A9C. Con este folio…». */
export const recibido = (folio: string, sigue: string): HTMLElement =>
  con(nodo('p', 'comentario-gracias'), 'Recibido, ', elFolio(folio), sigue);
