// Las auditorías de verdad de esta compu, para la fila. Mirar la carpeta de cada una cuesta, y la vuelta
// de cada minuto no lo vale: se hace cuando la compu conoce otras, o al rato.

import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import type { ListaDeAuditorias } from '../../../cimientos/nucleo/comun/registros.ts';
import type { Registro } from '../../../cimientos/nucleo/principal/registro.ts';
import { MINUTO } from '../../../cimientos/nucleo/principal/reloj.ts';

const AL_RATO = 10 * MINUTO;

interface Piezas {
  registro: Pick<Registro, 'leerRegistro'>;
  /** Por nombre de empresa. */
  auditorias: () => Promise<ListaDeAuditorias>;
  ahora: () => number;
}

export function crearTrabajos({ registro, auditorias, ahora }: Piezas) {
  let ultimas: { de: string; t: number; trabajos: Promise<readonly string[]> } | null = null;

  let vale = AL_RATO;

  async function mirar(): Promise<readonly string[]> {
    const todas = (await auditorias()).auditorias;
    // Lo que se decidió en la que no está se aplica en cuanto se conecta su disco.
    vale = todas.every(({ existe }) => existe) ? AL_RATO : MINUTO;
    return todas.filter(una => una.existe && !una.prueba).map(({ trabajo }) => trabajo);
  }

  return (): Promise<readonly string[]> => {
    const de = registro.leerRegistro().recientes.toSorted().join('\n');
    if (ultimas?.de !== de || Math.abs(ahora() - ultimas.t) >= vale)
      ultimas = {
        de,
        t: ahora(),
        trabajos: mirar().catch(error => {
          ultimas = null;
          throw error;
        }),
      };
    return ultimas.trabajos;
  };
}

/** Las que contestan ahora: un programa que las lee todas se quedaría detenido en la otra. */
export const lasQueContestan =
  (trabajos: () => Promise<readonly string[]>) => async (): Promise<readonly string[]> =>
    (await trabajos()).filter(trabajo => !puerta.callada(trabajo));
