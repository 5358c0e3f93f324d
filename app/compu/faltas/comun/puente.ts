// Lo que la página pide sobre esta compu.
import { avisa, pide } from '../../../cimientos/puente/comun/tabla.ts';
import type { AvisoCarpeta } from './pausa.ts';
import type { TuCompu } from './piezas.ts';
import type { ComputerCheck } from './revision.ts';

export const compu = {
  revisarCompu: pide<() => ComputerCheck>('compu:revisar'),
  /** La persona escogió seguir con esas faltas. */
  seguirCompu: pide<(firma: string) => true>('compu:seguir'),
  /** Abre una de las páginas que ayudan a arreglarla; contesta si es una de ellas. */
  abrirLigaCompu: pide<(liga: string) => boolean>('compu:liga'),
  piezasCompu: pide<() => TuCompu>('compu:piezas'),
  /** La Mac abre mejor la aplicación desde su carpeta Aplicaciones. */
  moverAAplicaciones: pide<() => { ok: true } | { error: string }>('compu:mover'),
};

export const antivirus = {
  /** Ya pasó lo que pudo necesitar el antivirus en pausa: se mira si se quedó así. */
  pasoConAntivirus: pide<() => { enPausa: string | null }>('antivirus:paso'),
  antivirusCarpeta: pide<() => AvisoCarpeta | null>('antivirus:carpeta'),
  alPausaAntivirus: avisa<{ enPausa: string | null }>('antivirus:pausa'),
};
