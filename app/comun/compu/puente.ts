// Lo que la página pide sobre esta compu.
import { pide } from '../puente/tabla.ts';
import type { ComputerCheck } from './revision.ts';

export const compu = {
  revisarCompu: pide<() => ComputerCheck>('compu:revisar'),
  /** La persona escogió seguir con esas faltas. */
  seguirCompu: pide<(firma: string) => true>('compu:seguir'),
  /** Abre una de las páginas que ayudan a arreglarla; contesta si es una de ellas. */
  abrirLigaCompu: pide<(liga: string) => boolean>('compu:liga'),
  /** La Mac abre mejor la aplicación desde su carpeta Aplicaciones. */
  moverAAplicaciones: pide<() => { ok: true } | { error: string }>('compu:mover'),
};
