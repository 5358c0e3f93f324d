// «Abrir» un papel que lleva otra compu de la auditoría.

import { laQueSeVe } from '../../../cimientos/panel/renderer/en_esta.ts';
import { almacen } from '../../../cimientos/piezas/renderer/almacen.ts';
import { abrirDesde } from '../../../cimientos/piezas/renderer/botones/abrir.ts';
import { boton } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { PapelConEquipo, PapelEnOtra } from '../../../equipo/entre_compus/comun/papeles.ts';
import { claveDeOtra, EL_PAPEL, marcarAbierta } from '../../revision/comun/abiertas.ts';

export type DeOtraCompu = PapelConEquipo & { suyo: PapelEnOtra };

export const esDeOtraCompu = (papel: PapelConEquipo): papel is DeOtraCompu =>
  papel.suyo !== undefined;

export function botonAbrirDeOtra(
  suyo: PapelEnOtra,
  clase = 'boton-vidrio',
  rotulo = 'Abrir',
): HTMLElement {
  const { deOtra, id } = suyo;
  const abrir: HTMLButtonElement = boton(clase, rotulo, async () => {
    const trabajo = laQueSeVe();
    const cual = { compu: deOtra.compu, id };
    if (await abrirDesde(abrir, varemo.abrirPapelEquipo(cual, trabajo)))
      marcarAbierta(almacen, claveDeOtra(trabajo, suyo), EL_PAPEL);
  });
  return abrir;
}
