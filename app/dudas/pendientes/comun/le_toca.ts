// A quién le toca decidir un pendiente. Quien no lo decide lo puede platicar: lo que sepa ayuda.
import type { WhoAmI } from '../../../cimientos/nube/comun/registros.ts';

const SI_SABES = 'Si sabes algo que ayude, platícalo.';
export const DEL_SOCIO = `Lo decide el socio que firma, desde su cuenta. ${SI_SABES}`;
export const DEL_ENCARGADO = `Lo decide el encargado de la auditoría. ${SI_SABES}`;

/** Quien trabaja solo, sin la nube de un despacho, decide todo lo suyo. */
export const decideComoSocio = (yo: WhoAmI | null): boolean =>
  Boolean(yo?.sinNube || yo?.rol === 'socio');
