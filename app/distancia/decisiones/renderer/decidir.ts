// Mandar lo que se decide en una copia. Todas sus pantallas pasan por aquí.
//
//   const dicho = await decidirDistancia({ tipo: 'asi_materialidad', objeto: {} }, mensaje);
import { QUEDA_POR_MANDAR } from '../../../cimientos/panel/comun/a_distancia.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { comoSeAplica } from '../../mirar/comun/donde.ts';
import { comoFila, recienMandada } from '../comun/lista.ts';
import type { Decidido, PedidoDeDecidir } from '../comun/registros.ts';
import { anotarMandada, copiaALaVista } from './mias.ts';

const NO_SE_MANDO = 'No se pudo mandar; intenta otra vez.';
export const SIN_COPIA = 'Vuelve a abrir la copia de esa auditoría.';

type SinCopia<T> = T extends unknown
  ? Omit<T, 'copia'> & Partial<Pick<PedidoDeDecidir, 'copia'>>
  : never;

/** Lo que se decide; su copia es la que se ve al picar, si no se dice otra. */
export type LoQueDecide = SinCopia<PedidoDeDecidir>;

/** `yaVa`: esa misma ya iba en camino, y no se mandó otra. */
export type Mandado = Decidido | { yaVa: true };

/** Las que van en camino, por lo que deciden. */
const decidiendo = new Set<string>();

function decir(mensaje: HTMLElement | null | undefined, texto: string, falla = false): void {
  if (!mensaje) return;
  ponerTexto(mensaje, texto);
  mensaje.classList.toggle('es-error', falla);
  ponerOculto(mensaje, false);
}

/** Lo que se le dice a quien la mandó: la aplica la compu a la que va, que puede no ser la de la copia que se ve. */
export function loMandado({ sin_red, quien, en_linea }: Extract<Decidido, { ok: true }>): string {
  if (sin_red) return QUEDA_POR_MANDAR;
  return `Mandado: ${comoSeAplica(quien, en_linea)}.`;
}

export async function decidirDistancia(
  d: LoQueDecide,
  mensaje?: HTMLElement | null,
): Promise<Mandado> {
  const { empresa, ejercicio, compu } = copiaALaVista() ?? {};
  const copia =
    d.copia ?? (empresa && compu ? { empresa, compu, ejercicio: ejercicio ?? '' } : null);
  if (!copia) {
    decir(mensaje, SIN_COPIA, true);
    return { error: SIN_COPIA };
  }
  // El P4 de una compu no es el de otra.
  const deQuien = [copia.empresa, copia.ejercicio, d.compu ?? copia.compu];
  const cual = JSON.stringify([d.tipo, d.objeto, ...deQuien]);
  if (decidiendo.has(cual)) return { yaVa: true };
  decidiendo.add(cual);
  const pedido = { ...d, copia } as PedidoDeDecidir;
  const dicho = await varemo
    .decidirDistancia(pedido)
    .catch((): Decidido => ({ error: NO_SE_MANDO }));
  decidiendo.delete(cual);
  if ('confirmar' in dicho) return dicho;
  if ('error' in dicho) {
    decir(mensaje, dicho.error, true);
    return dicho;
  }
  decir(mensaje, loMandado(dicho));
  anotarMandada(comoFila(recienMandada(pedido, dicho), Date.now()));
  return dicho;
}
