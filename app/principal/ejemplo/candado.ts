// Si la auditoría de ejemplo se ofrece: lo dicen los candados del plugin, o el entorno antes que ellos.
import { join } from 'node:path';
import { esRegistro } from '../../comun/nucleo/formas.ts';
import { leerJsonYa } from '../nucleo/archivos.ts';
import type { Sistema } from '../nucleo/sistema.ts';

export function prendida({ recursos, entorno }: Pick<Sistema, 'recursos' | 'entorno'>): boolean {
  const dicho = entorno.VAREMO_EJEMPLO?.trim();
  if (dicho === '0' || dicho === '1') return dicho === '1';
  const candados = leerJsonYa(join(recursos, 'plugin', 'candados.json'));
  const suyo = esRegistro(candados) ? candados.ejemplo : null;
  return !(esRegistro(suyo) && suyo.prendida === false);
}
