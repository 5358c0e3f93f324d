import type { DecisionRight } from '../../../cimientos/nube/comun/decide.ts';
import type { QuienFirma } from '../../../cimientos/nube/comun/derechos.ts';
import type { WhoAmI } from '../../../cimientos/nube/comun/registros.ts';

export type TipoDeAviso = 'cifra' | 'documento' | 'norma' | 'alcance' | 'criterio';

/** Con qué choca lo que se pidió. */
export interface AvisoDeCorreccion {
  tipo: TipoDeAviso;
  texto: string;
  fuente: string;
  /** La norma. */
  cita?: string;
  monto?: number;
  materialidad?: string;
  cambia_conclusion?: boolean;
}

/** Una corrección que el socio revisa antes de firmar, ya en palabras. */
export interface PartnerListItem {
  /** «C4». */
  id: string;
  estado: string;
  estadoTexto: string;
  cabeza: string;
  /** El letrero de cada cosa y lo que dice. */
  renglones: readonly (readonly [string, string])[];
  materialidad: string;
  /** No se aplica: falta quien la decida, o la prueba del cliente. */
  espera: boolean;
  esperaPrueba: boolean;
  que: string;
  insistio: string | null;
  /** De una cifra o de un documento: sin prueba, nadie la autoriza. */
  deHechos: boolean;
  /** Deja un papel fuera del alcance: aunque llegue su prueba, la decide el socio. */
  saca?: true;
  aviso: AvisoDeCorreccion | null;
  /** Lo de todos los días lo resuelve el encargado. */
  resuelve: { quien: 'socio' | 'encargado'; por_que: readonly string[] } | null;
  diferencia: { estado: string } | null;
}

/** Cómo le ha ido a un tipo de aviso del asistente, en todos los ejercicios. */
export interface WarningTypeStats {
  tipo: TipoDeAviso;
  regla: string;
  avisos: number;
  /** Las veces que la persona no se quedó con él. */
  sostenidos: number;
  /** De cuántos ya se supo quién tenía razón, y en cuántos era la persona. */
  con_desenlace: number;
  falsos: number;
  suena_de_mas: boolean;
}

/** Ya entró, y el asistente todavía no la lleva a su papel. */
export interface SinEntrar {
  papel: string;
  rubro: string;
  que: string;
  de: string;
}

export interface CorrectionsView {
  /** Lo que revisa el socio antes de firmar: primero lo que espera, luego lo que más pesa. */
  socio: readonly PartnerListItem[];
  socioMarkdown: string;
  esperaSocio: readonly PartnerListItem[];
  avisos: readonly WarningTypeStats[];
  sinEntrar?: readonly SinEntrar[];
  /** Cuántas tiene el ejercicio, de todas. */
  total: number;
  yo: WhoAmI | null;
  firma: QuienFirma | null;
  decide: DecisionRight;
  esEncargado: boolean;
}

export interface DeLasCorrecciones {
  correcciones: CorrectionsView | null;
}
