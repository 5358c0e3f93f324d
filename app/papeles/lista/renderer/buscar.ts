// Los papeles de la auditoría abierta en la hoja "Buscar", y cómo se llega a uno.

import type { Resultado } from '../../../cimientos/buscar/renderer/fuentes.ts';
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import { nombreDeRubro } from '../../../cimientos/panel/renderer/rubro.ts';
import { enUnaAuditoria, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { llevarA } from '../../../cimientos/piezas/renderer/teclado/llevar.ts';
import { abrirRubro } from './rubros.ts';

/** Abre su rubro y lo trae a la vista. */
export function irAlPapel({ rubro, nombre }: Pick<Papel, 'rubro' | 'nombre'>): void {
  abrirRubro(String(rubro));
  const suyo = [...document.querySelectorAll('#papeles-filas .nombre-papel')].find(
    uno => uno.textContent === nombre,
  );
  llevarA(suyo?.closest<HTMLElement>('.fila-papel'), { block: 'nearest' });
}

export const papelesParaBuscar = (): Resultado[] =>
  (enUnaAuditoria() ? (visor?.avance?.papeles ?? []) : []).map(papel => ({
    titulo: papel.nombre,
    detalle: [nombreDeRubro(papel.rubro), papel.nota].filter(Boolean).join(' · '),
    ir: () => irAlPapel(papel),
  }));
