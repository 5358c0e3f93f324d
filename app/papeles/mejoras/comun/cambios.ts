// Lo que cambió alguien en su versión de un papel, en palabras.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { claseEnPalabras } from '../../lista/comun/cambio.ts';
import type { CambiosDeSuVersion } from './puente.ts';

const SE_VEN = 8;
const texto = (valor: unknown) => (valor == null ? '' : String(valor));

export const cambiosEnPalabras = (
  { total, celdas }: Record<string, unknown>,
  cuantas = SE_VEN,
): CambiosDeSuVersion => ({
  total: Number(total) || 0,
  lista: (Array.isArray(celdas) ? celdas.filter(esRegistro) : [])
    .slice(0, cuantas)
    .map(({ celda, antes, ahora, clase }) => ({
      ...{ celda: texto(celda), antes: texto(antes), ahora: texto(ahora) },
      que: claseEnPalabras(clase),
    })),
});
