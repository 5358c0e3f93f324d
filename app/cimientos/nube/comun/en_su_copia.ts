// Quién decide desde una copia: el socio, en todas; quien la lleva como encargado, lo suyo de ésa.
import type { Papel, WhoAmI } from './registros.ts';

/** Como qué decide aquí; la nube y la compu que la lleva lo vuelven a revisar. */
export function papelAqui(yo: WhoAmI | null | undefined, empresa?: string): Papel | null {
  if (!yo || yo.sinNube) return null;
  if (yo.decide ?? yo.rol === 'socio') return 'socio';
  return empresa && yo.encargadoDe?.includes(empresa) ? 'encargado' : null;
}

/** Por eso se ve, y no es suya: las ve todas, o inspecciona ésa. */
export const soloLaMira = (porque?: string): boolean =>
  porque === 'todas' || porque === 'inspeccion';

/** En la copia de una. El socio que sólo la mira no decide en ella; el titular, sí. */
export function comoQueDecide(
  yo: WhoAmI | null | undefined,
  { empresa, porque }: { empresa: string; porque?: string },
): Papel | null {
  const papel = papelAqui(yo, empresa);
  return papel === 'socio' && soloLaMira(porque) && !yo?.titular ? null : papel;
}

export const decideAqui = (yo: WhoAmI | null | undefined, empresa?: string): boolean =>
  papelAqui(yo, empresa) !== null;
