// La agenda: las fechas de todas las auditorías que ve una persona, juntas.
import type { Pastilla, Tono } from '../../../cimientos/panel/comun/estados.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';

/** Una fecha de una auditoría, como la da el plugin o viene en una copia. */
export interface AgendaDate {
  /** Cuál es: `informe`, `visita_final`… */
  c: string;
  /** «2027-03-31»; sin ella, todavía no se decide. */
  f?: string | null;
  e?: string;
  /** Con la que sale en el calendario de su auditoría. */
  u?: string | null;
  /** En lugar de su texto de siempre. */
  t?: string;
  /** Ya empezó, y este día. */
  d?: string;
}

/** A dónde lleva «Abrir»: a una de esta compu, o a la copia que mandó otra. */
export type Abrir = { trabajo: Trabajo } | { empresa: string; ejercicio: string; compu: string };

export interface AuditoriaIlegible {
  clave: string;
  error: string;
  /** Sólo de la que tampoco se puede abrir: su carpeta no está o no contesta. */
  empresa?: string;
  local: true;
}

export interface AuditoriaLegible {
  clave: string;
  titulo: string;
  empresa: string | null;
  ejercicio: string;
  fechas: readonly AgendaDate[];
  /** Lo que ya se hizo, o se quedó sin día, con el que tenía. */
  hechas?: readonly AgendaDate[];
  cerrado: boolean;
  avance: Pastilla | null;
  espera: readonly Pastilla[];
  abrir: Abrir | null;
  vieja: string | null;
  local: boolean;
  lleva?: string | null;
  /** Las demás personas que la llevan, cada una en su compu. */
  tambien?: readonly string[];
  /** De su copia sólo se saben las próximas fechas. */
  deAntes?: boolean;
  /** Porque su compu tiene una versión de Varemo que no manda la agenda. */
  compuDeAntes?: boolean;
}

export type AgendaAudit = AuditoriaLegible | AuditoriaIlegible;

type DeSuAuditoria = Pick<AuditoriaLegible, 'avance' | 'espera' | 'abrir' | 'vieja'>;

export type GrupoConFecha = 'vencidas' | 'semana' | 'mes' | 'despues';

export interface AgendaItem extends DeSuAuditoria {
  clave: string;
  c: string;
  auditoria: string;
  empresa: string | null;
  ejercicio: string | null;
  que: string;
  fecha: string;
  dias: number;
  grupo: GrupoConFecha;
  chip: string;
  tono: Tono;
  cuando: string;
  nota: string;
  uid: string | null;
}

/** A una auditoría le falta decidir alguna de sus fechas. */
export interface SinFecha extends DeSuAuditoria {
  clave: string;
  auditoria: string;
  falta: readonly string[];
  texto: string;
}

export interface FechaHecha {
  auditoria: string;
  que: string;
  fecha: string;
  uid: string;
  /** Está ocurriendo: se queda en el calendario, sin avisar. */
  enCurso?: true;
}

interface Grupo<Clave extends string, Cosa> {
  clave: Clave;
  titulo: string;
  tono: Tono;
  icono: string;
  cosas: readonly Cosa[];
  cuenta: string;
  pastilla: Pastilla;
}
export type AgendaGroup = Grupo<GrupoConFecha, AgendaItem> | Grupo<'sin', SinFecha>;

/** Las de quién: una opción del filtro. */
export interface PersonaDeLaAgenda {
  clave: string;
  nombre: string;
  etiqueta: string;
  n: number;
}

export interface AgendaSheet {
  prendida: boolean;
  hoy: string;
  auditorias: number;
  total: number;
  grupos: readonly AgendaGroup[];
  /** Lo que ya no se espera ese día: un calendario que lo tenga lo quita. */
  hechas?: readonly FechaHecha[];
  pastillas: readonly Pastilla[];
  errores: number;
  personas: readonly PersonaDeLaAgenda[];
  quien: string | null;
  deQuien: string | null;
  resumen: string | null;
  vacia: boolean;
  nota: string | null;
  notas: readonly string[];
}

export type AgendaApagada = { prendida: false };
