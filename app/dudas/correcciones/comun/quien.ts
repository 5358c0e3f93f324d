/** Quién decide lo que se insiste. En una compu que no está unida a un despacho, nadie. */
export type Decide = 'socio' | 'encargado' | 'nadie';

export const NADIE_LO_AUTORIZA = 'no se aplica, y desde esta compu nadie lo puede autorizar';

/** Lo de todos los días, también el socio: en un despacho chico no hay encargado. */
export const quienDecide = (decide: Decide = 'socio'): string =>
  decide === 'encargado' ? 'el encargado o el socio' : 'el socio';

export const aQuienDecide = (decide?: 'socio' | 'encargado'): string =>
  quienDecide(decide).replaceAll('el ', 'al ');
