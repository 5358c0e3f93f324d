/** Cómo se titulan las partes de «Tu cuenta» a las que se llega desde otro lado. */
export const PARTES = {
  papel: 'Tu papel',
  acceso: 'Tu acceso',
  celular: 'Tu celular',
  copia: 'La copia para el socio',
} as const;
