// Quién es en su despacho la persona de esta compu, según lo que contestó la nube.
import { loQueEs, puede, SIN_DESPACHO } from './derechos.ts';
import type { AccountView, CuentaLeida, Papel, WhoAmI } from './registros.ts';

/** Los papeles que se le pueden dar a una persona: el socio firma, el encargado lleva. */
export const PAPELES: readonly Papel[] = ['socio', 'encargado'];
/** Quien no tiene ninguno de los dos. */
export const AUXILIAR = 'Auxiliar';

export const textoFaltaPapel = (porOmision: boolean): string =>
  '¿Tú firmas las auditorías? Si las firmas, elige “Socio”; si no, “Encargado” o “Auxiliar”.' +
  (porOmision ? ' Mientras no lo digas y nadie más sea socio, cuentas como socio.' : '');

const papel = (valor: unknown): Papel | null => PAPELES.find(p => p === valor) ?? null;

/** La compu de quien trabaja solo. */
const SIN_NUBE: WhoAmI = {
  rol: null,
  porOmision: false,
  sinNube: true,
  titular: true,
  nombre: null,
  personaId: SIN_DESPACHO,
};

/** Null es que no se sabe, y entonces nadie ve los botones del socio. */
export function yoDe(r: CuentaLeida | null | undefined): WhoAmI | null {
  if (!r || r.error) return null;
  if (r.sinNube) return { ...SIN_NUBE };
  const d: Partial<NonNullable<CuentaLeida['datos']>> = r.datos ?? {};
  const titular = d.titular !== false;
  return {
    rol: papel(d.rol),
    porOmision: Boolean(d.rol_por_omision),
    sinNube: false,
    titular,
    nombre: (titular ? d.nombre_titular : d.persona) || null,
    personaId: d.persona_id || (titular ? 'titular' : null),
    ...('rol_asignado' in d && { asignado: papel(d.rol_asignado) }),
    ...('decide_a_distancia' in d && { decide: Boolean(d.decide_a_distancia) }),
    ...(Array.isArray(d.encargado_de) &&
      d.encargado_de.length > 0 && { encargadoDe: d.encargado_de.map(String) }),
    ...(d.administra === true && { administra: true }),
    ...(d.copia_socio === false && { sinCopia: true }),
  };
}

export const hacePapeles = (yo: WhoAmI | null): boolean =>
  yo !== null && loQueEs(yo).includes('auxiliar');

/** Su papel no es de los que firman, aunque una auditoría diga que la firma. */
export const noFirma = (yo: WhoAmI | null): boolean =>
  yo !== null && !puede('firmar', yo, ['firma']);

/** Lo de todos los días que alguien insistió tampoco lo decide. Sin despacho no hay encargados. */
export const noEsEncargado = (yo: WhoAmI | null): boolean =>
  yo !== null && !yo.sinNube && !puede('autorizar_lo_diario', yo, ['encargado']);

/** Es una persona invitada sin papel: hace papeles, no los autoriza. Tampoco al quedarse sin internet. */
export function esAuxiliar(r: CuentaLeida | null | undefined): boolean {
  // Una nube que no dice su papel no dice que no lo tenga.
  const yo = r?.yo ?? (r?.datos && 'rol' in r.datos ? yoDe(r) : null);
  return hacePapeles(yo);
}

/** Si esta cuenta ve las copias del despacho; sin respuesta de la nube vale lo último que se supo. */
export function veCopiasDe(
  vista: AccountView | null | undefined,
  r: CuentaLeida | null | undefined,
  antes = false,
): boolean {
  if (!vista || vista.sinNube || r?.noValida) return false;
  return vista.error ? antes : Boolean(vista.veVistas);
}
