// Los paquetes de Python que pide una versión, frente a los que hay instalados.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';

/** El sistema del Python con que corren los programas: en Windows corren dentro de Linux. */
export type SistemaDePython = 'darwin' | 'linux';

export interface Requisito {
  nombre: string;
  /** La exacta que pide, o null si sirve cualquiera. */
  version: string | null;
}

export interface Falta extends Requisito {
  /** La que hay, o null si no está. */
  tiene: string | null;
}

export type Instalados = ReadonlyMap<string, string>;

export const sistemaDe = (plataforma: NodeJS.Platform): SistemaDePython =>
  plataforma === 'darwin' ? 'darwin' : 'linux';

/** Como comparan los nombres los índices de paquetes. */
const normal = (nombre: string): string =>
  nombre
    .trim()
    .toLowerCase()
    .replace(/[-_.]+/g, '-');

const VALORES: Readonly<Record<SistemaDePython, Readonly<Record<string, string>>>> = {
  linux: { sys_platform: 'linux', platform_system: 'Linux', os_name: 'posix' },
  darwin: { sys_platform: 'darwin', platform_system: 'Darwin', os_name: 'posix' },
};
const MARCADOR = /^(sys_platform|platform_system|os_name)\s*(==|!=)\s*(?:'([^']*)'|"([^"]*)")$/;

/** Si un requisito es para ese sistema; null si su condición dice otra cosa. */
export function aplica(condicion: string, sistema: SistemaDePython): boolean | null {
  const partes = MARCADOR.exec(condicion.trim());
  if (!partes) return null;
  const [, que, operador, simples, dobles] = partes;
  return (VALORES[sistema][que!] === (simples ?? dobles)) === (operador === '==');
}

const REQUISITO = /^([a-z\d][\w.-]*)(?:\s*\[[^\]]*\])?(?:\s*==\s*([a-z\d.!+_-]+)(?=\s*$))?/i;

/** Lo que no se entiende no se cuenta como faltante: pip sí lo entiende cuando corre. */
export const pedidos = (
  texto: string,
  sistema: SistemaDePython = sistemaDe(process.platform),
): Requisito[] =>
  texto.split('\n').flatMap(crudo => {
    const renglon = crudo.replace(/(?:^|\s+)#.*/, '').trim();
    if (!renglon || renglon.startsWith('-')) return [];
    const [pide = '', ...condicion] = renglon.split(';');
    if (condicion.length > 0 && !aplica(condicion.join(';'), sistema)) return [];
    const partes = REQUISITO.exec(pide.trim());
    return partes ? [{ nombre: partes[1]!, version: partes[2] ?? null }] : [];
  });

const NUMEROS = /^\d+(?:\.\d+)*$/;

/** Si pip las tomaría por la misma. */
export function mismaVersion(una: string, otra: string): boolean {
  const [a, b] = [una, otra].map(version => version.trim().toLowerCase().replace(/^v/, ''));
  if (a === b) return true;
  if (!NUMEROS.test(a!) || !NUMEROS.test(b!)) return false;
  const [de, con] = [a!, b!].map(version => version.split('.').map(Number));
  const largo = Math.max(de!.length, con!.length);
  return Array.from({ length: largo }, (_, i) => i).every(i => (de![i] ?? 0) === (con![i] ?? 0));
}

export const instalados = (mapa: Readonly<Record<string, unknown>>): Instalados =>
  new Map(
    Object.entries(mapa).flatMap(([nombre, version]) =>
      nombre && typeof version === 'string' ? [[normal(nombre), version]] : [],
    ),
  );

/** Lo que le pregunta a Python. Sin comillas dobles: no pasan enteras por `wsl.exe`. */
export const SONDA =
  "import importlib.metadata as m, json; print(json.dumps({d.metadata['Name'] or '': d.version for d in m.distributions()}))";

export function leerSonda(salida: string): Instalados | null {
  const renglon = salida.split('\n').findLast(uno => uno.trim().startsWith('{'));
  try {
    const dicho: unknown = JSON.parse(renglon ?? '');
    return esRegistro(dicho) ? instalados(dicho) : null;
  } catch {
    return null;
  }
}

export const faltan = (requisitos: readonly Requisito[], hay: Instalados): Falta[] =>
  requisitos.flatMap(({ nombre, version }) => {
    const tiene = hay.get(normal(nombre)) ?? null;
    const sirve = tiene !== null && (version === null || mismaVersion(version, tiene));
    return sirve ? [] : [{ nombre, version, tiene }];
  });

export function paraBitacora(cuales: readonly Falta[]): string {
  const nombres = cuales.slice(0, 6).map(({ nombre }) => nombre);
  return `${cuales.length} (${nombres.join(', ')}${cuales.length > 6 ? '…' : ''})`;
}
