import { join } from 'node:path';
import { anoEnVista } from '../../nucleo/comun/altas.ts';
import type { Alta } from '../../nucleo/comun/registros.ts';
import type { Fuente } from './fuentes.ts';

/**
 * Cuándo se puso al día cada copia de sus carpetas; vacío si todavía no hay ninguna, o no se alcanza su disco. Con
 * `copiaInicialDe`, también mientras conteste algo: hasta que acabe, nadie más lee la del cliente.
 */
export const alDiaDeLasCopias =
  (
    alta: Fuente<Alta | null>,
    cuales: readonly ('cliente' | 'equipo')[],
    copiaInicialDe?: (trabajo: string) => Promise<unknown>,
  ): Fuente<string> =>
  async vuelta => {
    if (await copiaInicialDe?.(vuelta.trabajo)) return '';
    const suya = await alta(vuelta);
    const espejos = suya?.ejercicios?.[anoEnVista(suya, vuelta.ejercicio) ?? '']?.espejos;
    const cambios = cuales.map(async cual => {
      const espejo = espejos?.[cual];
      const datos = espejo && vuelta.puerta.datos(join(espejo, '_control/estado.json'));
      return datos && (await datos.catch(() => null))?.cambio;
    });
    return (await Promise.all(cambios)).filter(Boolean).join();
  };
