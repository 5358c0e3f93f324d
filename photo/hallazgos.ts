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
  /** Lo que nota cualquiera que mire: algo cortado, encimado, que no se distingue o no se entiende. */
  mirada: string[];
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
  mirada: [],
  colores: [],
};

/** Un renglón de texto a la vista, en puntos de la página. */
export interface Letra {
  texto: string;
  x: number;
  y: number;
  ancho: number;
  alto: number;
  color: string;
  /** Lo que dejan ver él y todo lo que lo contiene. */
  opacidad: number;
  /** Un icono se reconoce con menos contraste que una letra. */
  esIcono?: true;
}

/** Lo que la página contesta de sí misma al fotografiarse. */
export interface Vista {
  hallazgos: Hallazgos;
  /** Los textos a la vista, para medirlos en la foto. */
  letras: Letra[];
  /** Lo que mide la página a lo ancho, en sus puntos. */
  ancho: number;
}

/** Lo que no se pudo revisar se dice como un hallazgo: una foto sin revisar no está bien. */
export const seCorto = (error: unknown): string =>
  `se cortó la revisión: ${(error instanceof Error ? error.message : String(error)).split('\n')[0]}`;

/** Los hallazgos de una foto que no se pudo revisar. */
export function sinRevisar(error: unknown): Hallazgos {
  const dice = [seCorto(error)];
  const listas = Object.keys(NADA).map(clase => [clase, clase === 'colores' ? [] : dice]);
  return Object.fromEntries(listas) as Hallazgos;
}

/** Cuánto se esperó a que la página se quedara quieta. */
export interface PaintWait {
  ms: number;
  cuadros: number;
  dePantalla: number;
  por: 'quieta' | 'tope';
  /** El último cambio de verdad, o lo que quedó pendiente. */
  cambio: string | null;
}
