// Lo que se sabe de las leyes y las normas de esta compu.
import type { EstadoDelPais } from './estados.ts';

export type Eleccion = 'fiscal' | 'completo';
export type EstadosElegidos = 'todos' | string[];

/** Lo que dejó la última revisión. */
export interface Resumen {
  fecha?: string;
  novedades?: number;
  avisos?: number;
  /** Lo que esa vez no se pudo poner al día, por su nombre. */
  faltan?: string[];
  /** La jurisprudencia se baja por partes, y todavía no están todas. */
  sigue?: boolean;
  bajados?: number;
  /** La nota que dice qué cambió. */
  archivo?: string | null;
  ocupa?: number | null;
  podado?: { versiones: number; bytes: number } | null;
  tipo_de_cambio?: { tc: string; publicado: string; desde: string | null } | null;
  error?: string;
}

/** Lo que se guarda en `leyes.json`. */
export interface RegistroDeLeyes {
  /** Null: la persona todavía no dice cuáles quiere. */
  eleccion: Eleccion | null;
  estados: EstadosElegidos;
  /** Cuándo fue la última revisión que salió bien. */
  ultima: string | null;
  /** Lo que estaba escogido en ésa. Las versiones de antes no lo anotaban. */
  escogidas?: string;
  resumen: Resumen | null;
}

/** `danada`: no cuenta como el libro de nada. */
export type TipoDeNorma = 'nif' | 'nia' | 'etica' | 'otro' | 'danada';

/** Un libro de normas que el despacho compró y subió. */
export interface Mia {
  /** El principio de su huella: el mismo libro se reconoce en cualquier compu. */
  id: string;
  nombre: string;
  archivo: string;
  tipo: TipoDeNorma;
  edicion: string | null;
  sha256: string;
  subido: string;
  /** Llegó de otra compu del despacho. */
  delEquipo?: true;
}

/** Una ley de un estado que falta o que puede ir atrasada. */
export interface Hueco {
  estado: string;
  nombre: string;
  corto: string;
  motivo: 'falta' | 'atrasada';
  fecha?: string;
}

export interface TipoDeCambio {
  valor: string;
  fecha: string;
  desde: string | null;
}

export interface LawsState extends RegistroDeLeyes {
  texto: string;
  corto: string;
  esperaInternet: boolean;
  ocupa: string | null;
  /** Los estados de las empresas que audita el despacho: sus leyes van siempre. */
  obligatorios: string[];
  tipoCambio: TipoDeCambio | null;
  revisando: boolean;
  mias: Mia[];
  catalogo: readonly EstadoDelPais[];
  sinNif: string | null;
  sinNia: string | null;
  sinDespacho: string | null;
  sinDespachoLinux: boolean;
  huecos: Hueco[];
}
