// La comparación con los papeles que hizo el equipo, como la escribe el plugin (`plugin/expediente/contra_equipo.py`).

export type TipoDeDiferencia = 'cifra' | 'conclusion' | 'nota' | 'mes' | 'dato' | 'marca';

export interface Veredicto {
  /** «varemo», «equipo», «los_dos» o «no_se_sabe». */
  quien?: string;
  texto?: string;
  razon?: string;
  /** El documento que abrió el revisor; su ruta va dentro de esa carpeta. */
  fuente?: { carpeta?: string; ruta?: string; nombre?: string; lugar?: string };
}

export interface Seguimiento {
  tipo?: string;
  estado?: string;
  pendiente?: string;
}

/** Una diferencia, o algo que sólo trae uno de los dos. */
export interface ComparisonItem {
  n: number;
  tipo: string;
  que?: string;
  texto?: string;
  /** De lo que sólo trae uno: cuál. */
  quien?: 'varemo' | 'equipo';
  hoja?: string;
  hoja_equipo?: string;
  celda?: string | { varemo?: string; equipo?: string };
  varemo?: string;
  equipo?: string;
  diferencia?: number;
  /** Cambia sólo porque cambió otra. */
  deriva?: boolean;
  veredicto?: Veredicto;
  seguimiento?: Seguimiento;
}

/** Una imagen con los dos lado a lado; `cosas` son las diferencias que se ven en ella. */
export interface PaginaJunta {
  pagina: number;
  archivo: string;
  cosas?: number[];
}

/** Sin páginas, `nota` dice por qué; `igual` es que los dos se imprimen igual. */
export interface Foto {
  paginas?: PaginaJunta[];
  nota?: string;
  igual?: boolean;
}

interface EnCadaUno {
  celda?: string;
  texto?: string;
}

export interface Comparacion {
  estado?: string;
  hecha?: string;
  razon?: string;
  cuentas?: Partial<Record<string, { iguales?: number; distintas?: number }>>;
  diferencias?: ComparisonItem[];
  solo_uno?: ComparisonItem[];
  /** Las que hay además de las guardadas. */
  mas?: number;
  /** Las que además cambian sólo porque cambió otra. */
  derivan_de_mas?: number;
  /** Lo que sólo trae uno, además de lo guardado. */
  solos_de_mas?: number;
  muchas?: boolean;
  ignoradas?: { firma?: number; ceros?: number };
  /** Lo que no se pudo leer, en una frase. */
  sin_comparar?: string;
  procedimientos?: {
    titulo?: string;
    iguales?: number;
    otras_palabras?: { varemo?: EnCadaUno; equipo?: EnCadaUno }[];
    /** Ninguno se movió: sólo cambió lo que dicen. */
    en_su_lugar?: boolean;
  };
  foto?: Foto;
}

/** Un papel de Varemo contra el del equipo. */
export interface ComparisonEntry {
  id: string;
  rubro?: string | number;
  papel?: string;
  estado_varemo?: string;
  varemo?: { archivo?: string; ruta?: string; fecha?: string };
  equipo?: { archivo?: string; local?: string; guardo?: string };
  pareja?: {
    estado?: string;
    por?: string[];
    nombre?: string;
    forma?: string;
    candidatos?: { archivo?: string }[];
    cerca?: string;
    nota?: string;
  };
  terminado?: { estado?: string; razon?: string; sugerir?: boolean };
  comparacion?: Comparacion;
}

export interface ComparisonRecord {
  ejercicios?: Record<string, { papeles?: ComparisonEntry[] }>;
}
