// Lo que la aplicación sabe de sus versiones y lo que la página enseña de ellas.

/** Lo que contesta la nube de las versiones que hay. */
export interface VersionAnswer {
  minima?: string;
  ultima?: string;
  descarga?: string;
  notas?: string;
  canal?: string;
  pruebas?: { ultima?: string };
  retiradas?: unknown;
}

export type EstadoDeVersion = 'sin_dato' | 'obligatoria' | 'nueva' | 'al_dia';
export type Canal = 'estable' | 'pruebas';

export interface Revisada {
  actual: string;
  minima: string | null;
  ultima: string | null;
  descarga: string | null;
  notas: string | null;
  canal: Canal;
  retiradas: string[];
  estado: EstadoDeVersion;
}

export type AccionDeVersion =
  | 'visto'
  | 'luego'
  | 'al_terminar'
  | 'esperar'
  | 'no_esperar'
  | 'dejar_pasar'
  | 'descargar'
  | 'ahora'
  | 'reabrir'
  /** Estas dos las atiende la página. */
  | 'cerrar'
  | 'lo_nuevo';

/** El error de una versión que se instaló y no llega a abrir su ventana. */
export const NO_ABRE = 'ERR_UPDATER_DOES_NOT_OPEN';
/** El de un disco lleno, como lo dice el sistema. */
export const SIN_LUGAR = 'ENOSPC';
/** El de una versión que ya estaba completa y a la que algo, como un antivirus, le quitó archivos. */
export const INCOMPLETA = 'ERR_UPDATER_INCOMPLETE';

/**
 * Lo que se bajó no viene firmado por quien debe: intentarlo otra vez no lo arregla. Una carpeta que se llame así, en la
 * ruta que el sistema pone entre comillas, no dice nada de eso.
 */
export const DE_LA_FIRMA = /(?<!'(?:[a-z]:)?[\\/][^']*)(?:signature|not signed|code sign|firma)/i;

export interface BotonDelLetrero {
  accion: AccionDeVersion;
  texto: string;
  principal?: true;
}

export interface Novedad {
  titulo: string;
  texto: string;
}

export interface Letrero {
  estado: 'lista' | 'ocupada' | 'esperando' | 'cuenta' | 'bajar' | 'fijada';
  obligatoria: boolean;
  version: string;
  sub: string;
  titulo: string;
  texto: string;
  nota: string;
  novedades: Novedad[];
  mas: number;
  /** Minutos que le faltan a lo que corre. */
  faltan: number | null;
  segundos?: number;
  botones: BotonDelLetrero[];
  /** La página lo abre sola. */
  mostrar?: boolean;
}

export interface VersionState extends Revisada {
  aviso: string | null;
  boton: string | null;
  accion: AccionDeVersion | null;
  corto: string;
  letrero: Letrero | null;
}

export interface QueCambio {
  version: string;
  titulo: string;
  texto: string;
  entradas: Novedad[];
  mas: number;
}

/** De dónde se reinició para instalar. */
export interface Reanudar {
  vista: string | null;
  motivo: 'ahora' | 'al_terminar' | 'noche' | null;
}

export type RespuestaDeAccion = boolean | { error: string } | { ocupado: true };

/** Lo nuevo, como lo publica la nube. */
export interface WhatsNewEntry {
  fecha?: string;
  version?: string;
  titulo?: string;
  texto?: string;
  tuya?: boolean;
  folios?: string[];
}

export interface EntradaDeLoNuevo {
  titulo: string;
  texto: string;
  fecha: string;
  version: string | null;
  tuya: boolean;
  folios: string[];
}

export type WhatsNewView = { nota: string } | { error: string } | { entradas: EntradaDeLoNuevo[] };
