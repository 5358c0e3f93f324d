// Lo que un papel espera que se conteste: uno solo abre su hoja; varios se ven en su lista, señalados.

import { esperaA } from '../../../agenda/teespera/comun/teespera.ts';
import { auxiliarEnEquipo } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { irASeccion } from '../../../cimientos/panel/renderer/ir.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { llevarA } from '../../../cimientos/piezas/renderer/teclado/llevar.ts';
import type { Pendiente } from '../comun/panel.ts';
import { porPeso } from '../comun/peso.ts';
import { abrirPendiente } from './hoja.ts';
import { losQueDecide } from './responder.ts';

const abiertas = () => visor?.pendientes?.abiertas ?? [];
const enSuOrden = () => porPeso(abiertas(), visor?.avance?.rubros ?? []);
const picar = (cual: string) => $(`#lista-pendientes ${cual}`)?.click();

/** Su lista, con ésos a la vista aunque esperen tras «Ver más» o en su rubro. */
function abrirDonde(suyos: readonly Pendiente[]): void {
  irASeccion('#lista-pendientes');
  const { primero, porRubro } = enSuOrden();
  if (primero.some(uno => suyos.includes(uno))) picar('#ver-mas-lista-pendientes.ver-mas');
  for (const { clave, lista } of porRubro) {
    if (!lista.some(uno => suyos.includes(uno))) continue;
    const grupo = `[data-grupo="${CSS.escape(clave)}"]`;
    picar(`${grupo} > .fila-cabeza[aria-expanded="false"]`);
    picar(`${grupo} .ver-mas`);
  }
}

export function contestarPendientes(ids: readonly string[]): void {
  const suyos = abiertas().filter(({ id }) => ids.includes(id));
  if (suyos.length === 1) {
    abrirPendiente(suyos[0]!);
    return;
  }
  abrirDonde(suyos);
  const filas = document.querySelectorAll<HTMLElement>('#lista-pendientes .fila-pendiente');
  for (const fila of filas)
    fila.classList.toggle('senalado', ids.includes(fila.dataset.pendiente ?? ''));
  llevarA($('#lista-pendientes .senalado'));
}

/** Al primero de ésos, en el orden en que se leen. */
export function irAlPrimero(cuales: readonly Pendiente[]): void {
  const { primero, porRubro } = enSuOrden();
  const todos = [...primero, ...porRubro.flatMap(({ lista }) => lista)];
  const suyo = todos.find(p => cuales.includes(p));
  if (!suyo) return;
  abrirDonde([suyo]);
  llevarA($(`#lista-pendientes .fila-pendiente[data-pendiente="${CSS.escape(suyo.id)}"]`));
}

const losQueEsperan = () => losQueDecide().filter(p => esperaA(p, auxiliarEnEquipo()));

/** A su lista; si ahí hay otros ya contestados o de alguien más, al primero que espera a la persona. Contesta si hay. */
export function irALosQueEsperan(esperan: readonly Pendiente[] = losQueEsperan()): boolean {
  const [primero] = enSuOrden().primero;
  const yaSeVe = esperan.length === abiertas().length || (primero && esperan.includes(primero));
  if (yaSeVe) irASeccion('#lista-pendientes');
  else irAlPrimero(esperan);
  return esperan.length > 0;
}
