// Si la auditoría de ejemplo se ofrece: lo dicen los candados del plugin, o el entorno antes que ellos.
import { prendido } from '../../../cimientos/nucleo/principal/candados.ts';
import type { Sistema } from '../../../cimientos/nucleo/principal/sistema.ts';

export function prendida({ recursos, entorno }: Pick<Sistema, 'recursos' | 'entorno'>): boolean {
  const dicho = entorno.VAREMO_EJEMPLO?.trim();
  return dicho === '0' || dicho === '1' ? dicho === '1' : prendido(recursos, 'ejemplo');
}
