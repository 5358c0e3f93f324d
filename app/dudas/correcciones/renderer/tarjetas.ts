// Los avisos que esperan a quien pidió algo: las mismas tarjetas del chat, también aquí.

import { esDe, porContestar, type Tarjeta } from '../../../asistente/sesiones/comun/tarjeta.ts';
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { armarTarjeta, type TarjetaViva } from '../../tarjetas/renderer/tarjeta.ts';

let vivas = new Map<string, TarjetaViva>();
let de = '';

/** Los de ese ejercicio: las preguntas son de toda la auditoría. */
export const avisosPorContestar = (
  preguntas: readonly Tarjeta[] | null,
  ejercicio: string | null,
): Tarjeta[] =>
  (preguntas ?? []).filter(
    una => una.tipo === 'aviso' && porContestar(una) && esDe(una, ejercicio),
  );

export function pintarTarjetas(trabajo: Trabajo, avisos: readonly Tarjeta[]): void {
  const antes = de === trabajo ? vivas : new Map<string, TarjetaViva>();
  de = trabajo;
  vivas = new Map(avisos.map(una => [una.id, antes.get(una.id) ?? nueva(trabajo, una)]));
  for (const una of avisos) vivas.get(una.id)!.poner(una);
  for (const viva of vivas.values()) viva.pintar();
  ponerOculto($('#sostenido-avisos')!, avisos.length === 0);
  const caja = $('#sostenido-tarjetas')!;
  const tarjetas = [...vivas.values()].map(({ el }) => el);
  // La que sigue en su lugar no se toca: puede tener algo escrito.
  if (
    tarjetas.length !== caja.children.length ||
    tarjetas.some((una, i) => una !== caja.children[i])
  )
    caja.replaceChildren(...tarjetas);
}

function nueva(trabajo: Trabajo, aviso: Tarjeta): TarjetaViva {
  const viva = armarTarjeta(trabajo, aviso);
  viva.el.classList.add('en-visor');
  return viva;
}
