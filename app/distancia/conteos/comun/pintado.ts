// La toma física y el arqueo ya en palabras, como los pinta la página.
import type { Pastilla, Tono } from '../../../cimientos/panel/comun/estados.ts';
import type { PhoneCountBlock } from './del_celular.ts';
import type { Conto, TipoDeToma } from './registros.ts';

/** Con el legajo cerrado, lo que faltaba por contar ya no espera a nadie: se dice `cerrada`. */
export interface PastillaDeConteo extends Pastilla {
  cerrada?: string;
}

interface EnLista {
  id: string;
  tipo: TipoDeToma;
  titulo: string;
  sub: string;
  pastillas: PastillaDeConteo[];
}

export interface TomaEnLista extends EnLista {
  /** Quién contó al último. Cuánto hace lo dice la página, que sigue abierta. */
  ultimo: Conto | null;
  /** Le falta algo por contar. */
  abierta: boolean;
}

export interface TomaDelEquipo extends EnLista {
  /** Quién la tiene en su compu. */
  quien: string;
}

/** «La toma física y el arqueo». */
export interface SeccionDeConteos {
  prendida: true;
  cuenta: PastillaDeConteo;
  resumen?: string;
  tomas: TomaEnLista[];
  delEquipo?: TomaDelEquipo[];
  celular?: PhoneCountBlock | null;
  llegada?: { tono: 'warn' | 'ok'; t: string; texto: string } | null;
  vacio?: string | null;
  abiertas?: boolean;
  /** No se pudo leer. */
  error?: string;
}

export type CountSection = SeccionDeConteos | { prendida: false };

interface Contado {
  titulo: string;
  donde: string;
  unidad: string;
  tono: Tono;
  chip: string;
  nota: string;
  /** El nombre de su archivo. */
  foto: string;
  /** Quién lo contó. */
  conto: Conto | null;
}

export interface RenglonPorContar extends Contado {
  n: number;
  porque: string;
  /** Como lo dio el programa; null mientras no se cuente. */
  contado: string | null;
}

export interface AgregadoContado extends Contado {
  clave: string;
  contado: string;
  enLista: boolean | null;
}

export interface FilaDeDiferencia {
  n: number;
  titulo: string;
  unidad: string;
  libros: string;
  cliente: string;
  contado: string;
  contraCliente: string;
  contraLibros: string;
  valor: string;
  tono: Tono;
  chip: string;
  /** Cuánto pesa su diferencia, para el orden. */
  peso: number;
}

interface PapelitoPintado {
  concepto: string;
  importe: string;
}

export interface ArqueoPintado {
  saldo: string;
  contado: boolean;
  piezas: { que: string; cuantas: string; importe: string }[];
  vales: PapelitoPintado[];
  comprobantes: PapelitoPintado[];
  efectivo: string;
  totalVales: string;
  totalComprobantes: string;
  total: string;
  /** null mientras no se cuente. */
  diferencia: string | null;
  tono: Tono;
  chip: string;
  nota: string;
  /** Quién lo contó. */
  conto: Conto | null;
}

/** La hoja de una lista o de un arqueo. */
export interface CountSheet {
  id: string;
  tipo: TipoDeToma;
  titulo: string;
  fecha: string;
  sub: string;
  ensenarCliente: boolean;
  /** Qué se escogió contar; null en un arqueo. */
  seleccion: string | null;
  renglones: RenglonPorContar[];
  agregados: AgregadoContado[];
  /** Cuántas cosas se escogen en el almacén mismo. */
  piso: number;
  cuentas: { lista: string; agregados: string };
  diferencias: {
    filas: FilaDeDiferencia[];
    pastillas: Pastilla[];
    valorTotal: string | null;
    hay: boolean;
  };
  arqueo: ArqueoPintado | null;
  falta: string[];
}
