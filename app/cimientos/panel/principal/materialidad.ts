// La materialidad, para quien vuelve a hacer lo suyo cuando alguien decide otra.
import { esRegistro } from '../../nucleo/comun/formas.ts';
import { archivo, desde, type Fuente } from './fuentes.ts';

export const crearMaterialidad = (): Fuente<string> =>
  desde(
    [archivo('_control/pendientes.json', dicho => (esRegistro(dicho) ? dicho : {}))],
    ({ materialidades }) => JSON.stringify(materialidades ?? null),
  );
