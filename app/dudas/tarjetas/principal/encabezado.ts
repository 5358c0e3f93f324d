// La ficha de la empresa dice quién la cambia: se revisa una vez por auditoría, cuando ningún papel la lee.

import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Corrida } from '../../../cimientos/panel/comun/avance.ts';
import { preguntar } from '../../../cimientos/programas/principal/preguntar.ts';

type Piezas = Pick<Base, 'abierta' | 'anotar' | 'foto' | 'programa'> & {
  /** Las de la auditoría abierta. */
  corridas: () => Promise<readonly Corrida[]>;
};

export function crearEncabezado({ abierta, anotar, foto, programa, corridas }: Piezas) {
  const alDia = new Set<string>();
  let revisando = false;

  async function revisar(trabajo: string): Promise<void> {
    if ((await corridas()).some(({ estado }) => estado === 'corriendo')) return;
    const { estado } = await preguntar(programa, ['ficha.py', 'encabezado', '--json'], trabajo);
    // Sin ficha todavía, se vuelve a ver la próxima vez que abra.
    if (estado !== 'error') alDia.add(trabajo);
  }

  return async (): Promise<void> => {
    const trabajo = abierta();
    if (foto || revisando || !trabajo || alDia.has(trabajo)) return;
    revisando = true;
    try {
      await revisar(trabajo);
    } catch {
      alDia.add(trabajo);
      anotar('ficha: no se pudo revisar su encabezado');
    } finally {
      revisando = false;
    }
  };
}
