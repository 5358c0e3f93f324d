// Lo que un papel espera que se conteste: uno solo abre su hoja; varios se ven en su lista, señalados.

import { irASeccion } from '../../../cimientos/panel/renderer/ir.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { llevarA } from '../../../cimientos/piezas/renderer/teclado/llevar.ts';
import { porPeso } from '../comun/peso.ts';
import { abrirPendiente } from './hoja.ts';

const picar = (cual: string) => $(`#lista-pendientes ${cual}`)?.click();

export function contestarPendientes(ids: readonly string[]): void {
  const abiertas = visor?.pendientes?.abiertas ?? [];
  const suyos = abiertas.filter(({ id }) => ids.includes(id));
  if (suyos.length === 1) {
    abrirPendiente(suyos[0]!);
    return;
  }
  irASeccion('#lista-pendientes');
  const { primero, porRubro } = porPeso(abiertas, visor?.avance?.rubros ?? []);
  if (primero.some(uno => suyos.includes(uno))) picar('#ver-mas-lista-pendientes.ver-mas');
  for (const { clave, lista } of porRubro) {
    if (!lista.some(uno => suyos.includes(uno))) continue;
    const grupo = `[data-grupo="${CSS.escape(clave)}"]`;
    picar(`${grupo} > .fila-cabeza[aria-expanded="false"]`);
    picar(`${grupo} .ver-mas`);
  }
  const filas = document.querySelectorAll<HTMLElement>('#lista-pendientes .fila-pendiente');
  for (const fila of filas)
    fila.classList.toggle('senalado', ids.includes(fila.dataset.pendiente ?? ''));
  llevarA($('#lista-pendientes .senalado'));
}
