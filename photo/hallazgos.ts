// Lo que la página se halla a sí misma cada vez que se fotografía.

/** Lo que se halló en una foto. Cada frase nombra el elemento por su texto. */
export interface Hallazgos {
  /** Valores vacíos: “null”, “undefined”, “NaN”. */
  vacios: string[];
  /** Preguntas a la vista sin el botón de su acción. */
  preguntas: string[];
  /** Textos de espera sin nada que se mueva. */
  quietos: string[];
  /** Textos de espera con dos círculos. */
  dobles: string[];
  /** Nombres de antes. */
  palabras: string[];
  /** Nombres de programas y de archivos de la aplicación. */
  nombres: string[];
  /** Estados internos. */
  crudos: string[];
  /** En Windows, lo que es de la Mac o de Linux. */
  mac: string[];
  orden: string[];
  forma: string[];
  /** Cada palabra de pastilla con su color. */
  colores: [palabra: string, color: string][];
}

export const NADA: Hallazgos = {
  vacios: [],
  preguntas: [],
  quietos: [],
  dobles: [],
  palabras: [],
  nombres: [],
  crudos: [],
  mac: [],
  orden: [],
  forma: [],
  colores: [],
};

/** Cuánto se esperó a que la página se quedara quieta. */
export interface PaintWait {
  ms: number;
  cuadros: number;
  dePantalla: number;
  por: 'quieta' | 'tope';
  /** El último cambio de verdad, o lo que quedó pendiente. */
  cambio: string | null;
}
