// Lo que se le pide a la nube, ya con quién lo pide, y cómo dice que no.
import type { Despacho, Persona } from './datos.ts';
import type { Almacen } from './distancia/almacen.ts';

export interface Pedido {
  despacho: Despacho;
  /** Lo cifrado que dejan las compus. */
  almacen: Almacen;
  /** La carpeta con las versiones de Varemo publicadas. */
  publicadas: string;
  /** El acceso con el que viene, si trae. */
  acceso: string | undefined;
  /** Quién pide, según su acceso. */
  persona: Persona;
  /** La huella de su compu, si la dijo. */
  compu: string | null;
  /** El celular con que pide, si es uno. */
  celular?: string;
  /** El cuerpo en JSON; vacío si no trajo. */
  cuerpo: Record<string, unknown>;
  parametros: URLSearchParams;
  /** El nombre de este envío: uno que se repite no cuenta dos veces. */
  envio: string | null;
  /** La hora de la nube, en milisegundos. */
  ahora: number;
}

export class Rechazo extends Error {
  codigo: number;
  /** Cómo se llama la razón, para quien hace algo distinto con ella. */
  razon: string | undefined;
  constructor(codigo: number, frase: string, razon?: string) {
    super(frase);
    this.codigo = codigo;
    this.razon = razon;
  }
}

export function rechazar(codigo: number, frase: string, razon?: string): never {
  throw new Rechazo(codigo, frase, razon);
}

export const DIA = 86_400_000;
/** «2026-10-12», en la hora de la nube. */
export const diaDe = (ahora: number): string => new Date(ahora).toISOString().slice(0, 10);
export const fechaDe = (ahora: number): string => new Date(ahora).toISOString();

const HUELLA = /^[0-9a-f]{32}$/;
export const esHuella = (valor: unknown): valor is string =>
  typeof valor === 'string' && HUELLA.test(valor);

/** Un nombre sin cifrar nunca debe llegar a la nube. */
const CIFRADO = /^n1\.[\w-]+$/;
export const esCifrado = (valor: unknown): valor is string =>
  typeof valor === 'string' && CIFRADO.test(valor);
export const exigirCifrado = (valor: unknown): string =>
  esCifrado(valor) ? valor : rechazar(400, 'Los nombres van cifrados con la llave del despacho.');
