// Las fallas que la aplicación cuenta sola, y lo que la persona ve de cada una.
import type { Envio } from '../../../cimientos/nube/comun/envio.ts';
import type { DiagnosticPreview, Origen } from '../../diagnostico/comun/registros.ts';

/** La clave es lo que hace que cada falla se cuente una sola vez. */
interface Reconocible {
  clave: string;
  /** Cuándo se halló. */
  cuando: string | null;
}

/** La vez pasada la aplicación se cayó. */
export interface FallaDeCierre extends Reconocible {
  tipo: 'cierre';
  version: string | null;
  /** Cuánto llevaba abierta, en milisegundos. */
  abierta: number;
  /** Lo último que se supo de ella. */
  ultima: string;
  error: string | null;
}

/** Se cayó algo de lo que la aplicación está hecha: la ventana. */
export interface FallaDeParte extends Reconocible {
  tipo: 'parte';
  parte: string;
  razon: string;
  motivo: string;
  salida: number | null;
}

export interface FallaDePapel extends Reconocible {
  tipo: 'papel';
  papel: string;
  /** De qué empresa y de qué año, si en esta compu hay varios: sus papeles se llaman igual. No sale de ella. */
  auditoria: string | null;
  instructivo: string | null;
  rubro: string;
  ia: string | null;
  salida: number | null;
  motivo: string;
  renglones: readonly string[];
  trabajo: string | null;
  /** Ya estaba hecho y sólo se le iba a cambiar algo: sigue como estaba. */
  sigue: boolean;
  /** Después se volvió a pedir. */
  otraVez: boolean;
}

/** La halló el asistente mientras trabajaba. */
export interface FallaDelAsistente extends Reconocible {
  tipo: 'asistente';
  id: string;
  /** En sus palabras: no sale de esta compu. */
  que: string;
  programa: string;
  renglones: readonly string[];
  trabajo: string | null;
}

export type Paso = 'buscar' | 'bajar' | 'instalar';
export type PorQueSeInstala = 'ahora' | 'al_terminar' | 'noche' | 'al_salir';

/** Una versión nueva que no llegó. */
export interface UpdateFailure extends Reconocible {
  tipo: 'no_se_instalo' | 'sin_instalar' | 'error';
  de: string;
  a: string | null;
  por: PorQueSeInstala | null;
  paso: Paso;
  codigo: string | null;
  mensaje: string | null;
  /** Los que llevaba bajada sin instalarse, al hallarlo. */
  dias?: number;
}

export type AppFailure =
  FallaDeCierre | FallaDeParte | FallaDePapel | FallaDelAsistente | UpdateFailure;
export type TipoDeFalla = AppFailure['tipo'];

/** Lo que le pasó, sin en qué quedó su diagnóstico: eso cambia y se dice al enseñarla. */
export interface LoQuePaso {
  titulo: string;
  texto: string;
  sub?: string;
}

/** Lo que queda en esta compu de una falla que se contó. */
export interface FailureNotice {
  cuando: string;
  tipo: TipoDeFalla;
  origen: Origen;
  /** En qué quedó su diagnóstico: aquí y en ningún otro lado. */
  envio: Envio;
  tarjeta: LoQuePaso;
  previa: DiagnosticPreview;
  visto: boolean;
  trabajo?: string | null;
  que?: string;
  /** La versión que no llegó. */
  a?: string | null;
}

/** Lo que se recuerda de todas (`fallas.json`). */
export interface RegistroDeFallas {
  /** Nada de antes se cuenta. */
  base?: string;
  /** Cuándo se contó cada una. */
  vistos: Readonly<Record<string, string>>;
  /** Cuántas de cada tipo se contaron cada día. */
  dias: Readonly<Record<string, Readonly<Partial<Record<TipoDeFalla, number>>>>>;
  /** Las que una persona descartó: nunca salen. */
  quitadas: Readonly<Record<string, unknown>>;
  /** Ya anotadas, mientras se les junta su diagnóstico. Si la aplicación se cierra, siguen aquí. */
  porContar: readonly PorContar[];
  avisos: Readonly<Record<string, FailureNotice>>;
}

export interface PorContar {
  falla: AppFailure;
  /** Si se manda otra vez, la nube la reconoce. */
  envio: string;
  /** Cuántas veces se empezó a juntar. */
  veces: number;
}

/** La tarjeta de una falla, como la pinta la página. */
export interface FailureCard {
  clave: string;
  titulo: string;
  texto: string;
  sub?: string;
  folio?: string | null;
  /** Sale solo en cuanto se pueda. */
  pendiente?: boolean;
  origen?: Origen;
  /** Lo que dice ya no es cierto: se quita. */
  yaPaso?: boolean;
}

/** Justo lo que se mandó, o lo que se va a mandar. */
export interface FallaMandada {
  previa: DiagnosticPreview | null;
  folio: string | null;
  pendiente: boolean;
  /** Espera por la nube, no por falta de internet. */
  porTope: boolean;
  /** Ni salió ni va a salir. */
  noSalio: boolean;
}
