// Cuánto pesan las carpetas de una auditoría y si caben, antes de copiarlas.

import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import { type Espacio, espacio, type Pesos, POR_PESAR } from '../comun/espacio.ts';
import { PROGRAMA } from './copiar.ts';
import { delAno } from './permisos.ts';

export const crearPesar =
  ({
    programa,
    registro,
    contando,
  }: Pick<Base, 'programa' | 'registro'> & {
    contando: <T>(que: () => Promise<T>) => Promise<T>;
  }) =>
  (trabajo: string): Promise<Espacio | null> =>
    // Recorrer una carpeta grande de la nube también tarda.
    contando(async () => {
      const alta = await registro.leerAlta(trabajo);
      const { carpetas = {} } = delAno(trabajo, alta);
      const pesos: Pesos = {};
      for (const rol of POR_PESAR.filter(uno => carpetas[uno])) {
        const papeles = rol === 'legajo' ? ['--office-todo'] : [];
        const { codigo, salida } = await programa(
          PROGRAMA,
          [rol, '--pesar', '--json', ...papeles],
          {
            cwd: trabajo,
          },
        );
        const dicho = ultimoJson(salida);
        if (codigo === 0 && esRegistro(dicho) && dicho.pesar === true)
          pesos[rol] = dicho as unknown as NonNullable<Pesos[typeof rol]>;
      }
      return Object.keys(pesos).length > 0 ? espacio(pesos) : null;
    });
