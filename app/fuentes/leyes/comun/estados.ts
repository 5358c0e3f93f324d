// Las entidades del país, con la clave con que se piden sus leyes.
const NOMBRES: Readonly<Record<string, string>> = {
  aguascalientes: 'Aguascalientes',
  'baja-california': 'Baja California',
  'baja-california-sur': 'Baja California Sur',
  campeche: 'Campeche',
  chiapas: 'Chiapas',
  chihuahua: 'Chihuahua',
  'ciudad-de-mexico': 'Ciudad de México',
  coahuila: 'Coahuila',
  colima: 'Colima',
  durango: 'Durango',
  'estado-de-mexico': 'Estado de México',
  guanajuato: 'Guanajuato',
  guerrero: 'Guerrero',
  hidalgo: 'Hidalgo',
  jalisco: 'Jalisco',
  michoacan: 'Michoacán',
  morelos: 'Morelos',
  nayarit: 'Nayarit',
  'nuevo-leon': 'Nuevo León',
  oaxaca: 'Oaxaca',
  puebla: 'Puebla',
  queretaro: 'Querétaro',
  'quintana-roo': 'Quintana Roo',
  'san-luis-potosi': 'San Luis Potosí',
  sinaloa: 'Sinaloa',
  sonora: 'Sonora',
  tabasco: 'Tabasco',
  tamaulipas: 'Tamaulipas',
  tlaxcala: 'Tlaxcala',
  veracruz: 'Veracruz',
  yucatan: 'Yucatán',
  zacatecas: 'Zacatecas',
};

export interface EstadoDelPais {
  clave: string;
  nombre: string;
}

/**
 * The keys are not numeric, so `Object.entries` keeps the order in which they are written above:
 * the first is `aguascalientes` with «Aguascalientes».
 */
export const ESTADOS: readonly EstadoDelPais[] = Object.entries(NOMBRES).map(([clave, nombre]) => ({
  clave,
  nombre,
}));

/**
 * `Object.hasOwn` looks only at the table's own keys; with `in`, a word such as 'constructor'
 * would pass as a state. The comparison is exact, so 'jalisco' passes and 'Jalisco' does not. As a
 * type guard, it lets `ordenados` take a list of unknown values and return strings.
 */
export const esEstado = (valor: unknown): valor is string =>
  typeof valor === 'string' && Object.hasOwn(NOMBRES, valor);

/** Sólo los que existen, una vez cada uno y en orden. */
export const ordenados = (claves: readonly unknown[]): string[] =>
  [...new Set(claves.filter(esEstado))].sort();
