// Una sección del panel. Su cuenta siempre está al día; lo de adentro se pinta sólo mientras está
// abierta, y justo antes de abrirse: lo que nadie ve no cuesta.
//
//   pintarSeccion('#lista-falta', papeles.length > 0, () => {
//     ponerLista($('#falta-filas')!, papeles, { clave, fila }, 'lista-falta');
//   });
import { ponerOculto } from '../../piezas/renderer/comunes.ts';
import { $ } from '../../piezas/renderer/nodo.ts';
import {
  alAbrirSeccion,
  cortarParrafos,
  seccionAbierta,
} from '../../piezas/renderer/pliegues/pliegues.ts';
import { alPintarVisor } from './visor.ts';

/** Lo que cambió en esta pasada: sus párrafos largos se cortan juntos, al acabar de pintar. */
const cambiaron = new Set<HTMLElement>();

/** `pintar` contesta false si nada cambió. */
export function pintarSeccion(selector: string, hay: boolean, pintar: () => unknown): void {
  const seccion = $(selector)!;
  ponerOculto(seccion, !hay);
  alAbrirSeccion(seccion, pintar);
  if (hay && seccionAbierta(seccion) && pintar() !== false)
    cambiaron.add(seccion.querySelector<HTMLElement>('.plegable-cuerpo')!);
}

alPintarVisor(() => {
  cortarParrafos(...cambiaron);
  cambiaron.clear();
});
