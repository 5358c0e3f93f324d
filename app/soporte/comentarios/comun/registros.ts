// Lo que una persona le escribe a Varemo, cómo lo ve antes de que salga y qué se le contesta.
import type { Diagnostic, DiagnosticPreview } from '../../diagnostico/comun/registros.ts';

export type TipoDeComentario = 'error' | 'sugerencia';

/** Lo que la página manda a revisar y, después, a enviar: debe ser lo mismo. */
export interface ComentarioEscrito {
  tipo: TipoDeComentario;
  texto: string;
  /** Dónde estaba la persona, con los nombres de la aplicación. */
  pantalla: string;
  /** La ruta de una imagen que guardó la aplicación. */
  captura: string | null;
  /** Con el diagnóstico de esta compu: sólo cuenta en un error. */
  diagnostico?: boolean;
  /** Sólo nombres fijos de la aplicación: lo manda «¿No funcionó?», sin que nadie lo lea antes. */
  fijo?: boolean;
}

/** Lo que agrega la aplicación. */
export interface Contexto {
  version: string;
  sistema: string;
  pantalla?: string;
  haciendo?: string;
  ultimo?: string[];
}

export interface CommentRequest {
  tipo: TipoDeComentario;
  texto: string;
  captura: string | null;
  /** La manda la aplicación sin que nadie la lea antes. */
  sola?: true;
  /** Con lo que la aplicación empieza su texto. */
  rotulo?: string;
  contexto: Contexto;
  diagnostico?: Diagnostic;
}

/** Un renglón de lo que agrega la aplicación: su nombre y su valor. */
export type Fila = [rotulo: string, valor: string];

export interface PreviaDeComentario {
  tipo: TipoDeComentario;
  texto: string;
  filas: Fila[];
  /** La imagen que sale, para verla. */
  captura: string | null;
  quitados: string | null;
  diagnostico: DiagnosticPreview | null;
}

export interface PorQuitar {
  que: string;
  donde: 'en la captura' | 'en tu texto';
  porque: string;
}

/** Por qué no salió, como se le dice a la persona. */
export type NoSalio =
  | { ok: false; titulo: string; quitar: PorQuitar[]; nota: string | null }
  /** `diagnostico`: se le ofrece mandar el de su compu. */
  | { ok: false; texto: string; diagnostico?: boolean };

export interface Salio {
  ok: true;
  texto: string;
  folio: string | null;
  /** Espera la conexión. */
  pendiente?: true;
}

export type ResultadoDeComentario = Salio | NoSalio;

export type RevisionDeComentario = { ok: true; previa: PreviaDeComentario } | NoSalio;

/** Uno que esperaba la conexión y la nube no quiso: regresa a quien lo escribió. */
export interface ComentarioDevuelto {
  id: string;
  texto: string;
  porque: NoSalio;
}

export interface ComentarioMandado {
  id: string;
  folio: string | null;
  fecha: string;
  tipo: TipoDeComentario;
  texto: string;
}

/** Un texto de la ventana, en píxeles de CSS. */
export interface Zona {
  x: number;
  y: number;
  ancho: number;
  alto: number;
  /** Lo que dice, si podría ser de la aplicación: sólo se queda nítido el que ella misma trae escrito. */
  texto?: string;
  /** De un solo color: un código se podría rearmar de sus cuadros, y una letra grande, leer. */
  lisa?: boolean;
}

export type ImagenGuardada =
  { ruta: string; vista: string } | { error: string } | { cancelado: true };

/** Un botón como se ve en la página; de él sólo sale lo que la aplicación trae escrito. */
export interface BotonVisto {
  texto: string;
  aria: string;
  id: string;
  /** Los `id` de lo que lo encierra, del más cercano al más lejano. */
  dentro: string[];
}

export type BotonFijo = Record<'nombre' | 'id' | 'dentro', string | null>;
