// Lo que la aplicación sabría de las leyes, para las pruebas de la página.
import { ESTADOS } from '../comun/estados.ts';
import { SIN_NIA, SIN_NIF } from '../comun/libros.ts';
import type { LawsState } from '../comun/registros.ts';

/** Ya bajadas, y sin los libros del despacho. */
export const estadoDeLeyes = (cambios: Partial<LawsState> = {}): LawsState => ({
  eleccion: 'fiscal',
  estados: 'todos',
  ultima: '2026-10-23T13:03:00.000Z',
  resumen: { archivo: '/datos/normas/novedades/2026-10-23.md' },
  texto: 'Al día · revisadas hoy a las 7:03 a. m.',
  corto: 'Al día · hoy 7:03 a. m.',
  esperaInternet: false,
  ocupa: 'Ocupan 627 MB en tu compu.',
  obligatorios: ['jalisco'],
  tipoCambio: null,
  revisando: false,
  mias: [],
  catalogo: ESTADOS,
  sinNif: SIN_NIF,
  sinNia: SIN_NIA,
  sinDespacho: null,
  sinDespachoLinux: false,
  huecos: [],
  ...cambios,
});
