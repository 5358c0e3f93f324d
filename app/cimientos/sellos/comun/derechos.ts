// Quién puede decidir qué. La tabla es una sola, `plugin/derechos.json`: cada renglón es una decisión, y dice a
// quién le toca. Quien no está en su renglón, no puede.
import tabla from '../../../../plugin/derechos.json';
import type { QuienFirma } from '../../nube/comun/decide.ts';
import type { WhoAmI } from '../../nube/comun/registros.ts';

export type Decision = keyof typeof tabla;
type Derecho = 'si' | 'si_la_lleva_una_compu';

/** Lo que es esa persona: el socio que firma una auditoría también es socio. */
function loQueEs(yo: WhoAmI, firma: QuienFirma | null): string[] {
  if (yo.sinNube) return ['sin_nube'];
  const firmaEsta = yo.rol === 'socio' && firma && String(yo.personaId) === firma.persona_id;
  const suyo = yo.rol ?? (yo.titular || yo.administra ? 'titular' : 'auxiliar');
  return [suyo, ...(firmaEsta ? ['socio_que_firma'] : [])];
}

/** Null si no le toca. `si_la_lleva_una_compu`: sólo mientras ninguna otra lleve esa auditoría. */
export function derechoDe(
  decision: Decision,
  yo: WhoAmI,
  firma: QuienFirma | null = null,
): Derecho | null {
  const renglon: Partial<Record<string, string>> = tabla[decision];
  const suyos = loQueEs(yo, firma).flatMap(uno => renglon[uno] ?? []);
  if (suyos.includes('si')) return 'si';
  return suyos.length > 0 ? 'si_la_lleva_una_compu' : null;
}
