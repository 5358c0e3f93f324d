// Lo que la página pide sobre la protección del disco de esta compu.
import { pide } from '../../../cimientos/puente/comun/tabla.ts';
import type { VistaDelDisco } from './vista.ts';

export const disco = {
  disco: pide<() => VistaDelDisco | null>('disco:estado', { callada: true }),
  /** Abre la pantalla del sistema donde se prende. */
  abrirDisco: pide<() => boolean>('disco:abrir'),
  posponerDisco: pide<() => { ok: true; hasta: string } | { error: string }>('disco:posponer'),
};
