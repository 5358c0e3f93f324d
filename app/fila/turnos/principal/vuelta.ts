// La vuelta de la fila, cada minuto: le dice a la fila cómo está esta compu y despacha los papeles que
// ya quepan.
import { type Anotar, aparte } from '../../../cimientos/nucleo/principal/aparte.ts';
import { aLoMas } from '../../../cimientos/nucleo/principal/plazo.ts';
import { ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { CorrerPrograma } from '../../../cimientos/programas/principal/tipos.ts';
import type { CarpetaFila } from './carpeta.ts';

/** Un paso que no acaba no se queda con la fila de todas las auditorías. */
const POR_PASO = 60_000;
/** Un despacho que no contesta, por ejemplo si la compu se durmió a la mitad. */
const POR_DESPACHO = 10 * 60_000;

interface Piezas {
  /** Lo que va antes, en este orden. Lo que no devuelve su promesa corre junto a la vuelta. */
  pasos: () => readonly (() => unknown)[];
  carpeta: Pick<CarpetaFila, 'hayFila'>;
  escribirCompu: () => Promise<void>;
  programa: CorrerPrograma;
  /** Recibe lo que la fila dijo de los papeles que esperan. */
  alDespachar: (respuesta: unknown) => Promise<void>;
  anotar: Anotar;
}

export function crearVuelta(piezas: Piezas): () => Promise<void> {
  const { pasos, carpeta, programa, anotar } = piezas;
  let enCurso: Promise<void> | null = null;

  async function dar(): Promise<void> {
    for (const paso of pasos()) await aLoMas(POR_PASO, aparte(paso, anotar));
    await piezas.escribirCompu();
    if (!(await carpeta.hayFila())) return piezas.alDespachar(null);
    const { salida } = await programa('fila.py', ['despachar', '--json'], {
      limite: POR_DESPACHO,
    });
    const respuesta = ultimoJson(salida);
    // Sin respuesta (alguien más despachaba) vale lo que se sabía.
    if (respuesta !== null) await piezas.alDespachar(respuesta);
  }

  return () => {
    enCurso ??= dar().finally(() => {
      enCurso = null;
    });
    return enCurso;
  };
}
