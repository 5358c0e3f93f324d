// Lo que contestan los programas del equipo, y «Tu equipo» ya en palabras.

import type { Pill } from '../../../cimientos/piezas/comun/pastilla.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import type { pastilla, ResumenDeRespaldo } from './respaldo.ts';

/** Si la auditoría trabaja en equipo; si no, por qué, para completar una frase. */
export interface TeamModeState {
  activo?: boolean;
  razon?: string;
  texto?: string;
}

export interface CompuDelTablero {
  compu_nombre: string;
  persona_id: string;
  en_linea?: boolean;
  en_uso?: boolean;
  noche?: boolean;
  /** Lo usado del límite de Claude de su persona, en puntos. */
  semana?: number | null;
  cinco?: number | null;
  en_fila?: number;
  /** Su último aviso. */
  ultimo?: string;
  mia?: boolean;
  version?: string | null;
  claude_code?: string | null;
  /** Como lo dijo en su último aviso. */
  respaldo?: ResumenDeRespaldo | null;
}

/** Un papel que una compu apartó, de cualquier auditoría. */
export interface ApartadoDelTablero {
  compu_nombre?: string | null;
  persona_id: string;
  persona?: string | null;
  estado: string;
  desde?: string | null;
  /** Null si es de una auditoría que esta persona no ve. */
  papel?: string | null;
  empresa?: string | null;
}

export interface TeamBoardAnswer {
  activo?: boolean;
  error?: string;
  /** El nombre de lo que falló. */
  por?: string;
  yo?: { persona_id?: string };
  personas?: readonly { id: string; nombre: string }[];
  compus?: readonly CompuDelTablero[];
  apartados?: readonly ApartadoDelTablero[];
}

export type OrigenDelReparto = 'programa' | 'reparto' | 'sin_nadie' | 'sugerido';

export interface SplitSuggestion {
  error?: string;
  personas?: readonly { id: string; nombre: string; siglas?: string }[];
  papeles?: readonly {
    rubro: string;
    papel: string;
    persona_id?: string | null;
    origen: OrigenDelReparto;
    motivo?: string | null;
    programa?: string | null;
    relacion?: string | null;
  }[];
  /** Esta persona lo aprueba, según la nube. */
  puede?: boolean;
  aprueban?: readonly string[];
  /** De cuándo es el reparto aprobado; vacío si no hay. */
  visto?: string;
}

export interface PapelEnLaFila {
  papel: string;
  trabajo: string;
  ejercicio?: string;
}

export interface QueueAnswer {
  tope?: number;
  frena?: string | null;
  actualiza?: boolean;
  corriendo?: readonly (PapelEnLaFila & { inicio?: string | null })[];
  esperan?: readonly (PapelEnLaFila & { razon?: string | null })[];
}

export interface FilaDeEstaCompu {
  tope: string;
  version: string | null;
  frena: string | null;
  corriendo: string[];
  esperan: string[];
}

export interface CompuDelEquipo {
  nombre: string;
  prendida: boolean;
  mia: boolean;
  chips: string[];
  /** Lo que está haciendo. */
  detalle: string;
  version: { texto: string; atras: boolean; ayuda: string } | null;
  claudeCode: (Pill & { ayuda: string }) | null;
  respaldo: ReturnType<typeof pastilla>;
}

export interface PersonaDelEquipo {
  id: string;
  nombre: string;
  siglas: string;
  yo: boolean;
  cifras: Pill[];
  /** Lleva 90 % o más de su semana. */
  sinLimite: boolean;
  compus: CompuDelEquipo[];
}

export interface RenglonDelReparto {
  rubro: string;
  papel: string;
  relacion: string | null;
  persona: string | null;
  origen: OrigenDelReparto;
  porque: string;
}

export interface TeamBoard {
  /** De qué auditoría es el reparto: se aprueba en ésa, aunque ya se vea otra. */
  trabajo: Trabajo | null;
  /** Esta compu se queda prendida en la noche. */
  noche: boolean;
  sinNube?: true;
  nota?: string;
  error?: string;
  personas?: PersonaDelEquipo[];
  estado?: TeamModeState | null;
  versiones?: { texto: string; atras: boolean } | null;
  estaCompu?: FilaDeEstaCompu | null;
  reparto?: RenglonDelReparto[];
  /** Los que todavía no son del reparto aprobado. */
  porRepartir?: number;
  opciones?: { id: string; nombre: string; siglas: string }[];
  puedeAprobar?: boolean;
  quienAprueba?: string;
  repartoError?: string;
  /** De cuándo es el reparto que se ve: si alguien aprobó otro, no se le pasa por encima. */
  visto?: string;
}
