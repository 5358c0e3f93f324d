// El papel de cada quien en el despacho, en palabras.
import type { Papel } from '../../../cimientos/nube/comun/registros.ts';
import { AUXILIAR, PAPELES } from '../../../cimientos/nube/comun/yo.ts';

const NOMBRES = { socio: 'Socio', encargado: 'Encargado' } as const;

export const papelDe = (valor: unknown): Papel | null => PAPELES.find(p => p === valor) ?? null;

export const nombreDelPapel = (rol: Papel | null): string => (rol ? NOMBRES[rol] : AUXILIAR);

/**
 * `asignado` es el que se dio el titular; sin decir, una nube que no lo cuenta aparte. `deOtro`: lo lee alguien más.
 */
export function textoPapel(
  rol: Papel | null,
  {
    porOmision = false,
    esTitular = false,
    deOtro = false,
    asignado,
  }: {
    porOmision?: boolean;
    esTitular?: boolean;
    deOtro?: boolean;
    asignado?: Papel | null;
  } = {},
): string {
  const s = deOtro ? '' : 's';
  if (porOmision)
    return asignado === undefined
      ? `Cuenta${s} como socio mientras nadie más lo sea`
      : `${nombreDelPapel(asignado)}; mientras nadie más sea socio, cuenta${s} como socio`;
  return !rol && esTitular ? `${AUXILIAR} (alguien más es socio)` : nombreDelPapel(rol);
}
