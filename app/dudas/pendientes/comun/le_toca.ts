// A quién le toca decidir un pendiente.
import type { DecisionRight } from '../../../cimientos/nube/comun/decide.ts';
import type { WhoAmI } from '../../../cimientos/nube/comun/registros.ts';
import type { Pendiente } from './panel.ts';

/**
 * Lo decide el socio que firma: otro socio, sólo mientras la auditoría no diga quién es. Quien trabaja solo, sin la nube de
 * un despacho, decide todo lo suyo.
 */
export const decideComoSocio = (
  yo: WhoAmI | null,
  caso: DecisionRight['caso'] | undefined,
): boolean => Boolean(yo?.sinNube || (yo?.rol === 'socio' && caso !== 'otro'));

/** A quién le toca lo que alguien insista en él sin fundamento: lo que no pasa la materialidad es de todos los días. */
export const decideSiInsiste = ({
  delSocio,
  materialidad,
}: Pick<Pendiente, 'delSocio' | 'materialidad'>): 'socio' | 'encargado' =>
  materialidad === 'menor' && !delSocio ? 'encargado' : 'socio';
