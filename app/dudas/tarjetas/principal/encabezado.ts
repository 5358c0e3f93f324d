// La ficha de la empresa dice quién la cambia: se revisa una vez por auditoría, cuando ningún papel la lee.

import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { MINUTO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Corrida } from '../../../cimientos/panel/comun/avance.ts';
import { preguntar } from '../../../cimientos/programas/principal/preguntar.ts';

type Piezas = Pick<Base, 'abierta' | 'anotar' | 'foto' | 'programa'> & {
  /** Las de la auditoría abierta. */
  corridas: () => Promise<readonly Corrida[]>;
};

/** Un programa que siempre falla no se abre a cada rato. */
const OTRO_INTENTO = 10 * MINUTO;

export function crearEncabezado({ abierta, anotar, foto, programa, corridas }: Piezas) {
  /** Desde cuándo se vuelve a ver cada una; la que ya está al día, hasta que se abra Varemo otra vez. */
  const desde = new Map<string, number>();
  let revisando = false;

  async function revisar(trabajo: string): Promise<void> {
    if ((await corridas()).some(({ estado }) => estado === 'corriendo')) return;
    await preguntar(programa, ['ficha.py', 'encabezado', '--json'], trabajo);
    desde.set(trabajo, Number.POSITIVE_INFINITY);
  }

  return async (): Promise<void> => {
    const trabajo = abierta();
    if (foto || revisando || !trabajo || Date.now() < (desde.get(trabajo) ?? 0)) return;
    revisando = true;
    try {
      await revisar(trabajo);
    } catch {
      desde.set(trabajo, Date.now() + OTRO_INTENTO);
      anotar('ficha: no se pudo revisar su encabezado');
    } finally {
      revisando = false;
    }
  };
}
