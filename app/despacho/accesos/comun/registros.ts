// Quién abrió cada auditoría: como lo da la nube y como se pinta.
import type { Lectura } from '../../../cimientos/nube/comun/registros.ts';

/** Lo que pasó con una auditoría o con su copia. Lo que una nube anterior no mande, falta. */
export interface Acceso {
  fecha?: string;
  /** Quién es; «titular», el de la cuenta. */
  quien?: string;
  nombre?: string;
  persona?: string;
  empresa?: string;
  /** La huella de la compu que la lleva, y la de aquella donde pasó. */
  compu?: string;
  en?: string;
  que?: string;
  desde?: string;
  nombre_compu?: string;
  /** En las de todo el despacho, su nombre cifrado. */
  auditoria?: string | null;
}

/** Una copia que sigue en la compu de quien perdió el acceso. */
export interface CopiaPorBorrar {
  quien?: string;
  nombre?: string;
  en?: string;
  nombre_compu?: string;
  /** El día en que lo perdió. */
  desde?: string;
}

export interface LecturaDeUna extends Lectura {
  /** Esa auditoría no es de las de esta persona, o la nube todavía no sabe que lo es. */
  noEsTuya?: true;
  sinRed?: true;
}

/** Cómo le fue al último envío de esta compu. */
export type Envio = 'sin_red' | 'error' | null;

export interface FilaDeAcceso {
  quien: string;
  que: string;
  /** Desde dónde y cuándo, en palabras. */
  detalle: string;
  donde: string;
  fecha: string | undefined;
  /** Todavía no llega a la nube. */
  porMandar: boolean;
  /** Se borró una copia. */
  borro: boolean;
}

export interface FilaPorBorrar {
  quien: string;
  que: string;
  detalle: string;
  compu: string;
  /** Desde que perdió el acceso; null si no se sabe. */
  dias: number | null;
}

/** Lo que «Lo que espera de ti» dice de las copias que siguen por borrarse. */
export interface EsperaPorBorrar {
  clave: 'porBorrar';
  tono: 'warn';
  n: number;
  titulo: string;
  boton: string;
  detalle: string;
}

/** «Quién la abrió», de una auditoría. */
export interface AccesosDeUna {
  filas: FilaDeAcceso[];
  porBorrar: FilaPorBorrar[];
  /** Vacía si no se pudo leer: no es lo mismo que nadie. */
  cuenta: string;
  detalle: string | null;
  nota: string | null;
  porMandar: string | null;
  error: string | null;
  teEspera: EsperaPorBorrar | null;
}

export interface RenglonDeAcceso {
  quien: string;
  que: string;
  cuando: string;
  desde: string;
}

/** «Quién abrió cada auditoría», de todo el despacho. */
export interface AccesosDelDespacho {
  filas: { huella: string; titulo: string; renglones: RenglonDeAcceso[]; resumen: string }[];
  nota: string | null;
}
