// Llevar a la persona al correo de la semana.
import { irASeccion } from '../panel/ir.ts';
import { $ } from '../piezas/nodo.ts';
import { comoDesplazar } from '../piezas/pantalla.ts';

export function irAlCorreo(): void {
  irASeccion('#lista-cliente');
  $('#correo-semana')!.scrollIntoView({ block: 'start', behavior: comoDesplazar() });
}
