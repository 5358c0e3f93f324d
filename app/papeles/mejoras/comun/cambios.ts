// Lo que cambió alguien en su versión de un papel, en palabras.
import { registros } from '../../../cimientos/nucleo/comun/formas.ts';
import { celdaEnPalabras } from '../../lista/comun/cambio.ts';
import type { CambiosDeSuVersion } from './puente.ts';

const SE_VEN = 8;

export const cambiosEnPalabras = (
  { total, celdas }: Record<string, unknown>,
  cuantas = SE_VEN,
): CambiosDeSuVersion => ({
  total: Number(total) || 0,
  lista: registros(celdas).slice(0, cuantas).map(celdaEnPalabras),
});
