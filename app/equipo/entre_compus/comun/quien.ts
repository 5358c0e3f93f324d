// Cómo se le dice a la persona y a la compu de otra.
import { conMayuscula } from '../../../cimientos/texto/comun/fecha.ts';
import type { DeOtra, DeQuien, FilaDe } from './registros.ts';

type Alguien = Partial<DeQuien> | null | undefined;

export const quienDe = (de: Alguien): string =>
  de?.persona || de?.nombre_compu || 'otra persona de tu equipo';

const TU_OTRA = 'tu otra compu';

export function compuDe(de: Alguien): string {
  if (de?.tuya) return TU_OTRA;
  return de?.persona ? `la compu de ${de.persona}` : de?.nombre_compu || 'otra compu';
}

/** Para empezar una frase: «La compu de Laura», «MacBook de Laura». */
export const compuDeConMayuscula = (de: Alguien): string =>
  compuDe(de).replace(/^(la|tu otra) compu/, conMayuscula);

export const deOtraDe = (de: DeQuien & { fila?: FilaDe | null }): DeOtra => ({
  compu: de.compu,
  persona: de.persona ?? null,
  nombre_compu: de.nombre_compu ?? null,
  ...(de.tuya && { tuya: de.tuya }),
  ...(de.fila?.a_mano && { aMano: true }),
  quien: de.tuya ? TU_OTRA : quienDe(de),
  compuDe: compuDe(de),
});

/** De uno listo: su copia ya está con las aprobadas, y la nube todavía no dice que esa persona lo aprobó. */
export const faltaComprobarlo = (copia: string): boolean =>
  copia !== '' && !copia.startsWith('Por aprobar/');

/** Lo que otra compu publicó pudo llegar a medias. */
export const lista = <Cosa>(valor: readonly Cosa[] | null | undefined): readonly Cosa[] =>
  Array.isArray(valor) ? valor : [];
