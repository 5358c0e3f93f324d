// Lo que el despacho decide una vez para todas sus auditorías, como lo guarda su nube.

/** En por ciento; cualquiera de las dos orillas puede faltar. */
export type Rango = readonly [desde: number | null, hasta: number | null];

/** Sobre qué se calcula la materialidad global, en el orden en que se escriben. */
export const BASES_GLOBAL = [
  'Ventas',
  'Ingresos totales',
  'Utilidad antes de impuestos',
  'Utilidad antes de impuestos ajustada',
  'Activos (totales o brutos)',
  'Capital contable (activo neto)',
  'Gastos totales',
] as const;

export const NIVELES_EJECUCION = ['Bajo', 'Medio', 'Alto', 'Significativo'] as const;
export const SOBRE_TRIVIAL = ['la global', 'la de ejecución'] as const;

export interface Parametros {
  global?: Partial<Record<(typeof BASES_GLOBAL)[number], Rango>>;
  ejecucion?: Partial<Record<(typeof NIVELES_EJECUCION)[number], Rango>>;
  trivial?: Rango;
  trivial_sobre?: (typeof SOBRE_TRIVIAL)[number];
  /** La baja de la global que pide revisar otra vez la de ejecución. */
  umbral_baja?: number;
}

/** Lo que cambia de los pesos de la aplicación. */
export interface Pesos {
  pesos?: Readonly<Record<string, number>>;
  alto?: number;
}

export type ClaveDeRegla = 'aprobar_planeacion' | 'fijar_version' | 'filtros_polizas';
export const CLAVES_REGLAS: readonly ClaveDeRegla[] = [
  'aprobar_planeacion',
  'fijar_version',
  'filtros_polizas',
];

/** Sólo lo que se cambia. */
export interface CambioDeReglas extends Partial<Record<ClaveDeRegla, boolean>> {
  /** La versión que se deja pasar a media visita. */
  pasa?: string | null;
  /** Null regresa a la frase de la aplicación. */
  frases?: Readonly<Record<string, string | null>>;
  parametros?: Parametros;
  puntaje?: Pesos;
  /** Lo que se veía al escribirlos. */
  habia?: { parametros?: Parametros; puntaje?: Pesos };
}

/** Los pesos con los que la aplicación califica las pólizas (`puntaje_polizas.json`). */
export interface PesosDeVaremo {
  senales: readonly { senal: string; peso: number; por_que: string }[];
  alto: number;
  por_que_alto: string;
}

/** Las frases de la aplicación (`frases_de_la_casa.json`). */
export interface FraseDeVaremo {
  clave: string;
  titulo: string;
  texto: string;
}
