// Las fallas que la aplicación cuenta sola, y lo que la persona ve de cada una.
import type { DiagnosticPreview, Origen } from '../../diagnostico/comun/registros.ts';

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
}

/** Justo lo que se mandó, o lo que se va a mandar. */
export interface FallaMandada {
  previa: DiagnosticPreview | null;
  folio: string | null;
  pendiente: boolean;
  /** Espera porque la nube lo pidió, no por falta de internet. */
  porTope: boolean;
  /** Ni salió ni va a salir. */
  noSalio: boolean;
}
