// Los libros de normas del despacho: de cuál es cada uno y qué se dice del que falta.
import { sinAcentos } from '../../../cimientos/texto/comun/orden.ts';
import type { Mia, TipoDeNorma } from './registros.ts';

export const EXTENSIONES = ['.pdf', '.docx', '.doc', '.epub', '.txt', '.md'] as const;
/** Con qué acaba uno completo. */
const FIN: Readonly<Record<string, string>> = {
  '.pdf': '%%EOF',
  '.docx': 'PK\x05\x06',
  '.epub': 'PK\x05\x06',
};

/** Uno que se quedó a medias al bajarlo, o una página que se guardó con ese nombre, no sirve para comprobar una cita. */
export const estaEntero = (extension: string, final: string): boolean =>
  final.trim() !== '' && final.includes(FIN[extension] ?? '');

export const TIPOS_NORMA: Readonly<Record<TipoDeNorma, string>> = {
  nif: 'NIF',
  nia: 'NIA',
  etica: 'Código de Ética',
  otro: 'Otra norma',
  danada: 'Dañada o incompleta: consíguela otra vez y súbela',
};

export const SIN_NIF =
  'Sin las NIF de tu despacho aquí, cada cita de NIF sale “por verificar”: el asistente no tiene dónde comprobarla. Súbelas en cuanto puedas.';
export const SIN_NIA =
  'Sin el libro de las NIA de tu despacho aquí, cada cita de las NIA sale “por verificar”, con “Ver la norma” para abrir la versión oficial gratuita en tu navegador. Súbelo en cuanto puedas.';

/** Sin acentos, y con espacios donde un archivo bajado trae guiones: «Normas_de_Auditoría-2025». */
const enPalabras = (nombre: string) => sinAcentos(nombre).replace(/[^a-z\d]+/g, ' ');

/** «NIF2026» y «las NIFs» también dicen NIF. */
const palabra = (cual: string) => new RegExp(`(?<![a-z])${cual}s?(?![a-z])`);
const TIPOS: readonly [TipoDeNorma, readonly RegExp[]][] = [
  ['nif', [palabra('nif'), /informacion financiera/]],
  ['nia', [palabra('nia'), palabra('isa'), /normas (?:internacionales )?de auditoria/, /handbook/]],
  ['etica', [/etica/]],
];

export function tipoDe(nombre: string): TipoDeNorma {
  const dice = enPalabras(nombre);
  return TIPOS.find(([, reglas]) => reglas.some(regla => regla.test(dice)))?.[0] ?? 'otro';
}

export const edicionDe = (nombre: string): string | null =>
  nombre
    .match(/(?<!\d)20\d\d(?!\d)/g)
    ?.sort()
    .at(-1) ?? null;

const tiene = (tipo: TipoDeNorma) => (mias: readonly Pick<Mia, 'tipo'>[]) =>
  mias.some(mia => mia.tipo === tipo);
export const tieneNif = tiene('nif');
export const tieneNia = tiene('nia');
