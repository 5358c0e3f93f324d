// Llevar a la persona al correo de la semana.
import { irASeccion } from '../../../cimientos/panel/renderer/ir.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoDesplazar } from '../../../cimientos/piezas/renderer/pantalla.ts';

export function irAlCorreo(): void {
  irASeccion('#lista-cliente');
  $('#correo-semana')!.scrollIntoView({ block: 'start', behavior: comoDesplazar() });
}
