// Cómo nombran la agenda y la semana a las auditorías de esta compu que no pudieron leer.
import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';

const SE_NOMBRAN = 3;

export function noSeLeyo(empresas: readonly string[]): string {
  const cuales =
    empresas.length > SE_NOMBRAN
      ? `${empresas.length} auditorías de esta compu`
      : enumerar(empresas.map(una => `“${una}”`));
  return `No se pudo leer lo de ${cuales}`;
}
