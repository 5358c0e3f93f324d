// El papel de cada persona en el despacho, como cuenta hoy.
import type { Papel } from '../../../app/cimientos/nube/comun/registros.ts';
import type { Despacho, Persona } from '../datos.ts';

export const titularDe = ({ personas }: Despacho): Persona => personas[0]!;
export const esTitular = (despacho: Despacho, persona: Persona): boolean =>
  persona === titularDe(despacho);

/** El titular cuenta como socio mientras nadie más lo sea. */
export function rolDe(
  despacho: Despacho,
  persona: Persona,
): { rol: Papel | null; porOmision: boolean } {
  const haySocio = despacho.personas.some(({ rol, baja }) => rol === 'socio' && !baja);
  const porOmision = esTitular(despacho, persona) && !haySocio;
  return { rol: porOmision ? 'socio' : persona.rol, porOmision };
}

/** Quienes pueden firmar. */
export const sonSocios = (despacho: Despacho): Persona[] =>
  despacho.personas.filter(una => !una.baja && rolDe(despacho, una).rol === 'socio');

/** Quienes ya entraron: a quien sólo se le invitó no se le espera en nada. */
export function losQueTrabajan(despacho: Despacho): Persona[] {
  const entraron = new Set(Object.values(despacho.accesos).map(({ de }) => de));
  return despacho.personas.filter(
    una => !una.baja && (esTitular(despacho, una) || entraron.has(una.id)),
  );
}
