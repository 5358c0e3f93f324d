/** Quién decide lo que se insiste. Lo de todos los días, también el socio: en un despacho chico no hay encargado. */
export const quienDecide = (decide: 'socio' | 'encargado' = 'socio'): string =>
  decide === 'encargado' ? 'el encargado o el socio' : 'el socio';

export const aQuienDecide = (decide?: 'socio' | 'encargado'): string =>
  quienDecide(decide).replaceAll('el ', 'al ');
