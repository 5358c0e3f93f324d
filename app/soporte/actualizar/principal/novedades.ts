// Lo que trae cada versión: lo último que la nube publicó, y lo que se enseña la primera vez que se abre una.
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { RegistroDeActualizacion } from '../../../cimientos/nube/principal/actualizacion.ts';
import { loNuevo } from '../../../cimientos/nube/principal/cuenta.ts';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import { aLoMas } from '../../../cimientos/nucleo/principal/plazo.ts';
import { SEGUNDO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { queCambio } from '../comun/cambios.ts';
import { vistaLoNuevo } from '../comun/lonuevo.ts';
import type { actualizar as tabla } from '../comun/puente.ts';

/** Alguno de éstos hay en toda compu que ya se usó. */
const DE_UNA_COMPU_USADA = ['auditorias.json', 'privacidad.json'];

/** Revisar también mira en qué visita va cada auditoría, y un disco puede no contestar. */
const REVISAR = 5 * SEGUNDO;

interface Piezas {
  /** La versión que corre. */
  actual: string;
  datos: string;
  nube: Pick<Nube, 'configNube'>;
  actualizacion: RegistroDeActualizacion;
  /** Le pregunta a la nube qué versiones hay. */
  revisar: () => Promise<unknown>;
  alLlegar: () => unknown;
}

export function crearNovedades(piezas: Piezas) {
  const { actual, datos, nube, actualizacion, alLlegar } = piezas;
  let novedades: unknown[] | null = null;

  /** Si no se pudo, se quedan las de antes. */
  async function leerNovedades(): Promise<unknown[] | null> {
    const { lista } = await loNuevo(await nube.configNube());
    if (lista) {
      novedades = lista;
      await alLlegar();
    }
    return novedades;
  }

  const abrio = () => void actualizacion.guardar({ abierta: actual });

  function laDeAntes(): string | null {
    const { abierta } = actualizacion.leer();
    if (typeof abierta === 'string' && abierta) return abierta;
    return DE_UNA_COMPU_USADA.some(uno => existsSync(join(datos, uno))) ? 'antes' : null;
  }

  const respuestas: Pick<Respuestas<typeof tabla>, 'loNuevo' | 'queCambio' | 'queCambioVisto'> = {
    async loNuevo() {
      // Trae lo de una versión que acaba de salir: sin revisar, de la de esta compu se diría que es la más nueva.
      const [leido] = await Promise.all([
        nube.configNube().then(config => loNuevo(config)),
        aLoMas(REVISAR, piezas.revisar()).catch(() => null),
      ]);
      return vistaLoNuevo(leido);
    },
    async queCambio() {
      const antes = laDeAntes();
      if (antes === actual) return null;
      const cambio =
        antes && queCambio(antes, actual, (await leerNovedades().catch(() => null)) ?? []);
      if (!cambio) abrio();
      return cambio || null;
    },
    queCambioVisto() {
      abrio();
      return true;
    },
  };

  return { novedades: () => novedades, leerNovedades, respuestas };
}
