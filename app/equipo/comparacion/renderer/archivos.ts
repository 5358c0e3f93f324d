// Cómo va un papel contra el del equipo. Los archivos del equipo van aparte, con su dibujo y de dónde vienen: nunca dentro de una frase.

import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import type { Pill } from '../../../cimientos/piezas/comun/pastilla.ts';
import { iconoArchivo } from '../../../cimientos/piezas/renderer/iconos/iconos.ts';
import { con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import {
  type ArchivoDelEquipo,
  type ComparisonState,
  comoSeLee,
  type PillQueEspera,
} from '../comun/estado.ts';

export const archivosDelEquipo = (archivos: readonly ArchivoDelEquipo[] = []): HTMLElement[] =>
  archivos.map(({ nombre, de }) => {
    const caja = nodo('div', 'archivo-equipo');
    caja.insertAdjacentHTML('beforeend', iconoArchivo(nombre));
    return con(
      caja,
      con(
        nodo('span', 'archivo-textos'),
        nodo('strong', 'nombre-carpeta tal-cual', nombre),
        nodo('span', 'lugar-carpeta', de),
      ),
    );
  });

/** Con el legajo cerrado ya no se espera al equipo ni al asistente revisor: se dice cómo se quedó. */
export const comoVa = (pastilla: PillQueEspera): Pill => comoSeLee(pastilla, yaCerrada());

/** En una copia no se dice lo que sólo se hace en la compu que lo lleva; con el legajo cerrado, en ninguna. */
export const detalleAqui = ({ detalle, porVer, ahi, porQueEse }: ComparisonState): string =>
  [detalle, !yaCerrada() && porVer, !yaCerrada() && !soloVer && ahi, porQueEse]
    .filter(Boolean)
    .join(' ');
