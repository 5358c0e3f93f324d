// Un despacho de cuarenta auditorías, con nombres tan largos como los de verdad.
import type { AuditoriaConocida, Encargado } from '../app/despacho/encargados/comun/vista.ts';
import type { PersonaDeLaNube } from '../app/despacho/gente/comun/registros.ts';

const GIROS = ['Abarrotes y Bebidas', 'Autopartes', 'Ferretería', 'Arrendadora', 'Transportes'];
const LUGARES = [
  'del Bajío',
  'de la Sierra Madre Occidental',
  'del Pacífico',
  'Modelo',
  'de Guanajuato y Querétaro',
  'del Norte',
  'Ejemplo',
  'de la Península',
];
const SOCIEDADES = ['S.A. de C.V.', 'S. de R.L. de C.V.', 'S.A.P.I. de C.V.'];

export const CUARENTA: readonly AuditoriaConocida[] = GIROS.flatMap((giro, i) =>
  LUGARES.map((lugar, j) => ({
    huella: (i * LUGARES.length + j).toString(16).padStart(32, '0'),
    nombre: `${giro} ${lugar}, ${SOCIEDADES[(i + j) % SOCIEDADES.length]}`,
  })),
);

/** Una docena de personas, con quien ya no tiene acceso. */
export const GENTE: readonly PersonaDeLaNube[] = (
  [
    ['Ana Solís', 'encargado'],
    ['Julián Ortega', 'socio'],
    ['Paola Téllez', null],
    ['Emilio Cárdenas', null],
    ['María Fernanda Castañeda de la Garza', 'encargado'],
    ['Ramón Quiroga', 'encargado'],
    ['José Antonio Villalobos Ríos', 'encargado'],
    ['Daniela Ruiz', 'socio'],
    ['Héctor Ibarra', null],
    ['Sofía Núñez', null],
    ['Luis Mora', null],
    ['Mariana Cordero', 'encargado', 'sin_acceso'],
  ] as const
).map(([nombre, rol, estado = 'activa'], i) => ({ id: `p${i + 1}`, nombre, rol, estado }));

export const ENCARGADAS: readonly Encargado[] = GENTE.filter(
  ({ rol, estado }) => rol === 'encargado' && estado === 'activa',
).map(({ id, nombre }) => ({ id, nombre }));
