// Lo que cuestan los papeles que le faltan a una cuenta, junto al botón que los pide.
import {
  conMayuscula,
  porcentaje,
  SIN_MEDIR,
  sinUnos,
} from '../../../cimientos/preguntas/comun/costo.ts';
import { POR_USO } from '../../../cimientos/preguntas/comun/limite.ts';
import type { CostEstimate } from '../../../cimientos/preguntas/comun/registros.ts';
import { tanda } from '../../../cimientos/preguntas/comun/tanda.ts';

export interface Cuesta {
  texto: string;
  medido: boolean;
}

/** De uno, lo que dice él; de varios, lo que se llevan de la semana con su revisión, si se sabe de todos. */
export function loQueCuestan(suyos: readonly (CostEstimate | null)[], porUso = false): Cuesta {
  const [uno] = suyos;
  const n = suyos.length;
  if (n === 1)
    return { texto: uno?.texto ?? SIN_MEDIR, medido: Boolean(uno?.medido || uno?.aprox) };
  if (porUso) return { texto: conMayuscula(POR_USO), medido: true };
  const partes = suyos.flatMap(suyo => (suyo?.pct == null ? [] : [suyo.pct]));
  if (partes.length < n) return { texto: tanda({ n })?.costo ?? SIN_MEDIR, medido: false };
  const parte = porcentaje(partes.reduce((suma, una) => suma + una, 0));
  const aprox = suyos.some(suyo => suyo?.aprox);
  const dicha = aprox ? `Aprox. ${sinUnos(parte)}` : parte;
  return { texto: `${dicha} de tu semana, con su revisión`, medido: true };
}
