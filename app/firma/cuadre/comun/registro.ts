// Lo que el calendario dice del cuadre final, como lo deja `plugin/firma/cuadre/visto.py`.

export interface Diferencia {
  tipo: string;
  hoja?: string;
  /** El renglón del borrador. */
  linea?: string;
  /** «anterior» si es de la columna del año pasado. */
  columna?: string;
  importe?: number | null;
  /** Con la que se comparó. */
  cifra?: number | null;
  diferencia?: number | null;
  /** El papel o la nota donde está esa cifra. */
  ref?: string;
  /** Los renglones que suma un total. */
  desde?: string;
  hasta?: string;
  /** Lo dictaminado no trae ese renglón. */
  nuevo?: boolean;
  por_que?: string;
  pesa?: string;
}

export interface CuadreFinal {
  situacion?: string;
  ejercicio?: string | number;
  fecha?: string;
  unidad?: string | null;
  cerca?: boolean;
  /** Cuántos papeles se aprobaron después. */
  despues?: number;
  impide?: string | null;
  /** El informe ya se fechó: nada se resuelve antes de firmar. */
  fechado?: boolean;
  texto?: string;
  /** El último, si se hizo en otra compu de la auditoría: «en la compu de Eva». */
  de_otra?: { donde?: string; texto?: string } | null;
  archivos?: {
    estados?: string;
    notas?: string;
    notas_sin_leer?: string;
    anterior?: string;
    anterior_de?: string;
  };
  anterior_guardado?: boolean;
  fuera?: string[];
  /** Lo que traen los archivos y no se pudo leer. */
  sin_leer?: string[];
  partes?: {
    papeles?: { a_mano?: { linea?: string; importe?: number; ref?: string }[] };
    notas?: { revisados?: number };
    anterior?: {
      de?: string;
      archivo?: string;
      con_diferencias?: boolean;
      sin_comparativo?: boolean;
    };
    sumas?: { balance?: boolean | null };
  };
  diferencias?: Diferencia[];
}
