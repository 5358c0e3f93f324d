// La hoja de los archivos que el filtro detuvo: cada uno, de dónde es y desde cuándo. Se deciden platicando.

import type { Espera } from '../../../agenda/teespera/comun/teespera.ts';
import { platicarSobre } from '../../../asistente/chat/renderer/caja/sobre.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { auxiliarEnEquipo } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { type Pintor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { type Hoja, hojaDe } from '../../../cimientos/piezas/renderer/hojas/hoja.ts';
import { iconoArchivo } from '../../../cimientos/piezas/renderer/iconos/iconos.ts';
import { $, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { deCualCompu, detenidosDelFiltro, origenDe, paraPlaticar } from '../comun/detenidos.ts';
import type { Detenido } from '../comun/panel.ts';

let hoja: Hoja;

function filaDe(suyo: Detenido): HTMLElement {
  const fila = nodo('div', 'llegada');
  fila.insertAdjacentHTML('beforeend', iconoArchivo(suyo.archivo));
  return con(
    fila,
    con(
      nodo('div', 'llegada-texto'),
      nodo('b', 'tal-cual', suyo.archivo),
      nodo('p', 'nota', origenDe(suyo)),
    ),
  );
}

/** Lo decide quien lleva la auditoría, mientras se trabaje en ella. */
export function queDetuvoElFiltro(): Espera[] {
  const noLeToca = auxiliarEnEquipo() || yaCerrada();
  const espera = noLeToca ? null : detenidosDelFiltro(visor?.pedirEquipo);
  return espera ? [espera] : [];
}

/** Si está abierta, la pone al día; sin nada detenido, se cierra sola. */
function pintar(): void {
  const espera = soloVer ? null : detenidosDelFiltro(visor?.pedirEquipo);
  const detenidos = visor?.pedirEquipo?.detenidos ?? [];
  if (!espera) hoja.cerrar();
  if (!espera || hoja.fondo.hidden) return;
  const { titulo, n } = espera;
  const compu = deCualCompu(visor?.pedirEquipo);
  ponerTexto($('#detenidos-titulo')!, titulo);
  ponerTexto(
    $('#detenidos-sub')!,
    `Te espera · ${n === 1 ? 'uno' : n}${compu ? ` · en ${compu}` : ''}`,
  );
  $('#detenidos-filas')!.replaceChildren(...detenidos.map(filaDe));
  $('#detenidos-pie')!.replaceChildren(
    boton('boton-acento', 'Platicarlo', () => {
      hoja.cerrar();
      platicarSobre({ donde: 'Te espera', titulo, contexto: paraPlaticar(detenidos, compu) });
    }),
  );
}

export function abrirHojaDetenidos(): void {
  hoja.abrir();
  pintar();
}

export const pintores: readonly Pintor[] = [{ de: ['pedirEquipo'], pintar }];

export function iniciarDetenidos(): void {
  hoja = hojaDe('detenidos-hoja', 'detenidos');
}
