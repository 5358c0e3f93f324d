// Las tres revisiones que hacen excelente un papel, en palabras: el programa decide, aquí sólo se dice.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { abogadoParaVer, type LoContrario } from './abogado.ts';
import { type LoLeido, lectorParaVer } from './lector.ts';
import { type LoSupuesto, supuestosParaVer } from './supuestos.ts';

export interface Excelencia {
  lector: LoLeido | null;
  abogado: LoContrario | null;
  supuestos: LoSupuesto | null;
}

export function paraVer(dicho: unknown, cerrado = false): Excelencia | null {
  if (!esRegistro(dicho)) return null;
  const lector = lectorParaVer(dicho.lector, cerrado);
  const abogado = abogadoParaVer(dicho.abogado, cerrado);
  const supuestos = supuestosParaVer(dicho.supuestos, cerrado);
  return lector || abogado || supuestos ? { lector, abogado, supuestos } : null;
}
