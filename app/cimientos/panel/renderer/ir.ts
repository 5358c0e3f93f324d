// Llevar a la persona a un lugar del panel: sólo mueve lo que se ve.
import { $ } from '../../piezas/renderer/nodo.ts';
import { comoDesplazar } from '../../piezas/renderer/pantalla.ts';
import { plegar } from '../../piezas/renderer/pliegues/pliegues.ts';

export function irASeccion(selector: string): void {
  const seccion = $(selector);
  if (!seccion || seccion.hidden) return;
  plegar(seccion, true);
  seccion.scrollIntoView({ block: 'start', behavior: comoDesplazar() });
}

/** El correo de la semana para el cliente. */
export function irAlCorreo(): void {
  irASeccion('#lista-cliente');
  $('#correo-semana')!.scrollIntoView({ block: 'start', behavior: comoDesplazar() });
}
