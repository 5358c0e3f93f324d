// Llevar a la persona a un lugar del panel.

import { $ } from '../../piezas/renderer/nodo.ts';
import { plegar } from '../../piezas/renderer/pliegues/pliegues.ts';
import { llevarA } from '../../piezas/renderer/teclado/llevar.ts';

export function irASeccion(selector: string): void {
  const seccion = $(selector);
  if (!seccion || seccion.hidden) return;
  plegar(seccion, true);
  llevarA(seccion);
}

/** El correo de la semana para el cliente. */
export function irAlCorreo(): void {
  irASeccion('#lista-cliente');
  llevarA($('#correo-semana'));
}
