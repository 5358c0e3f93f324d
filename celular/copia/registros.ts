// Lo que el celular sabe: quién es, qué auditorías ve y qué decidió. De dónde sale lo dice `nube/`.
import type { OtraCompu } from '../../app/cimientos/nube/comun/registros.ts';
import { lasQueNoVanEnOtra } from '../../app/distancia/copias/comun/las_que_cuentan.ts';
import { quienLleva } from '../../app/distancia/copias/comun/nombres.ts';
import type { CopyEntry, CopyListing } from '../../app/distancia/copias/comun/registros.ts';
import type { Decision } from '../../app/distancia/decisiones/comun/registros.ts';

/** La copia de una auditoría, como la dejó una compu. */
export interface Vista extends CopyEntry {
  version?: number;
  /** De qué llave es. */
  epoca?: number;
  /** Las que se leen en ella, por su ruta. */
  notas?: readonly string[];
}

export interface Lista extends Omit<CopyListing, 'vistas'> {
  vistas: Vista[];
  /** Las que entraron con el nombre de la persona después que este celular. */
  otras_compus?: readonly OtraCompu[];
}

/** Cada archivo de una copia, por su ruta. */
export type Archivos = Readonly<Record<string, string>>;

/** La versión que se pudo leer, que sin señal puede ser la de antes. */
export interface CopiaAbierta {
  vista: Vista;
  archivos: Archivos;
}

/** Un papel de una copia: por cuál se pide, y qué versión dice la copia que es. */
export interface CualPapel {
  id: string;
  huella: string;
}

export interface Yo {
  persona: { id: string; nombre: string };
  despacho: string;
  aparato: string;
  alta: string;
  epoca: number;
  /** Su papel en el despacho; sin decirlo, es socio. */
  rol?: 'socio' | 'encargado' | null;
  titular?: boolean;
}

/** A quien mira se le habla de la suya. */
export const quienLaLleva = (
  una: Pick<Vista, 'persona' | 'compu_nombre'>,
  { persona }: Yo,
): string => (una.persona === persona.nombre ? 'tu compu' : quienLleva(una));

/** Lo que sale del celular: viaja cifrado, y lo aplica la compu que lleva la auditoría. */
export interface Contenido {
  tipo: string;
  objeto: Readonly<Record<string, string>>;
  titulo: string;
  vio: Readonly<Record<string, unknown>>;
  aparato: 'celular';
  nota?: string;
  texto?: string;
  razon?: string;
  eleccion?: string;
  platica?: { argumento?: string; [otro: string]: unknown };
}

export interface MiDecision extends Decision {
  /** Es algo que contó, no algo que decidió. */
  conteo?: true;
  /** La que se dejó en la compu para confirmarla aquí. */
  contenido?: Contenido;
}

export interface MisDecisiones {
  decisiones: readonly MiDecision[];
  sinRed?: boolean;
  error?: string | null;
}

/** Un papel que llegó: sus páginas para leerlas, y el archivo para guardarlo. */
export interface PapelLlegado {
  estado: 'listo';
  /** Como imágenes; vacía si su compu no las pudo dibujar. */
  paginas: readonly (string | Blob)[];
  total: number;
  archivo: string;
  /** Null en las fotos. */
  pdf: Blob | null;
  /** De qué versión es. */
  huella: string | null;
}
export type ComoVaElPapel =
  PapelLlegado | { estado: 'pedido'; en_linea: boolean } | { estado: 'no_esta'; razon: string };

/** Un conteo, como lo espera la compu que lleva la auditoría. */
export interface Conteo {
  toma: string;
  cuando: string;
  foto?: string;
  renglon?: number;
  contado?: string;
  nota?: string;
  cosa?: Readonly<Record<string, string>>;
  caja?: {
    denominaciones: Readonly<Record<string, string>>;
    vales: readonly { concepto: string; importe: string }[];
    comprobantes: readonly { concepto: string; importe: string }[];
    nota: string;
  };
}

/** Lo que esta persona contó desde aquí en una lista. La copia tarda en decirlo: su compu puede estar apagada. */
export interface YaContado {
  /** De cada renglón, por su número, cuánto. */
  renglones: Record<string, string>;
  /** Cuántas cosas que vio en el almacén. */
  cosas: number;
  /** De una caja, cuánto, en palabras. */
  caja?: string;
  /** Lo que se escribió y no se ha guardado: tomar una foto puede cerrar la página. */
  escrito?: Record<string, readonly string[]>;
}

/** Qué cuenta, dentro de su lista. */
export const cualCuenta = ({ caja, renglon }: Pick<Conteo, 'caja' | 'renglon'>): string =>
  caja ? 'caja' : String(renglon ?? 'piso');

export const NO_SE_GUARDO = 'No se pudo guardar en tu celular; intenta otra vez.';
export type Salio = { ok: true; sin_red?: boolean; en_linea?: boolean } | { error: string };

/** `instalar`: en el iPhone sólo llegan a la que está en la pantalla de inicio. `no_hay`: ahí no se puede, y no se ofrecen. */
export type EstadoDeAvisos = 'apagados' | 'prendidos' | 'instalar' | 'no_hay';

/** De dónde sale y a dónde va todo: la nube del despacho, o el ejemplo de las fotos. */
export interface Origen {
  yo: Yo;
  /** La última que llegó, sin preguntarle a nadie. */
  guardada(): Promise<Lista | null>;
  lista(): Promise<Lista>;
  abrir(una: Vista): Promise<CopiaAbierta>;
  /** Que el despacho sepa quién la abrió; nadie lo espera. */
  seAbrio(una: Vista): Promise<unknown>;
  /** Los que ya se pidieron se contestan sin volver a pedirlos. */
  yaSePidio(una: Vista, papel: CualPapel): boolean;
  papel(una: Vista, papel: CualPapel): Promise<ComoVaElPapel>;
  mias(): Promise<MisDecisiones>;
  /** Como iban la última vez, sin preguntarle a nadie. */
  miasGuardadas(): Promise<MisDecisiones>;
  /** `id`: la misma con que después sale en `mias`. */
  decidir(una: Vista, contenido: Contenido, id: string): Promise<Salio>;
  confirmar(una: MiDecision, razon: string): Promise<Salio>;
  retirar(una: MiDecision): Promise<Salio>;
  /** `dice`: qué es y cuánto, en palabras, para reconocerlo si no sale. */
  contar(una: Vista, conteo: Conteo, dice: string): Promise<Salio>;
  yaContado(toma: string): Promise<YaContado>;
  /** `cual`: como lo dice `cualCuenta`. */
  escribir(toma: string, cual: string, campos: readonly string[]): Promise<unknown>;
  /** Lo contado que la nube no aceptó. */
  otraVez(una: MiDecision): Promise<void>;
  avisos(): Promise<EstadoDeAvisos>;
  cambiarAvisos(prender: boolean): Promise<Salio>;
  /** A una que entró con el nombre de esta persona. */
  sacarCompu(compu: string): Promise<Salio>;
  /** Deja de entrar, y de aquí se borra todo. */
  quitar(): Promise<Salio>;
}

/** Por qué no se abre la que su compu mandó antes de que cambiara la llave; null si es con la de hoy. */
export function porSuLlave(
  { en_linea, epoca, quitada }: Pick<Vista, 'en_linea' | 'epoca' | 'quitada'>,
  yo: Pick<Yo, 'epoca'>,
): string | null {
  if (epoca === undefined || epoca >= yo.epoca) return null;
  // Sin acceso, su compu ya no manda otra.
  if (quitada) return 'Cambió la llave de las copias: ésta ya sólo se abre en tu compu.';
  const cuando = en_linea === false ? 'en cuanto se prenda su compu' : 'en unos minutos';
  return `Cambió la llave de las copias: esta auditoría se ve aquí ${cuando}.`;
}

export const claveDe = ({ empresa, ejercicio, compu }: Vista): string =>
  [empresa, ejercicio, compu].join('-');

/** De la que perdió su acceso, lo aprobado ya va en otra; sus notas, sólo si las dos las tienen. */
export function lasQueSeLeen(todas: readonly Vista[]): Vista[] {
  const siguen = lasQueNoVanEnOtra(todas);
  const estaEnOtra = ({ ejercicio, empresa }: Vista, nota: string) =>
    siguen.some(
      una => una.empresa === empresa && una.ejercicio === ejercicio && una.notas?.includes(nota),
    );
  return todas.filter(
    una => siguen.includes(una) || (una.quitada && una.notas?.some(nota => !estaEnOtra(una, nota))),
  );
}
