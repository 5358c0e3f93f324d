// Lo que se contesta desde esta compu a las demás de la auditoría.
import { pide, pideDe, type Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import type { Apertura } from '../../../cimientos/rutas/comun/registros.ts';
import type { DeQuien, Pasada, Respondida } from './registros.ts';

export interface RespuestaAlEquipo {
  trabajo: Trabajo;
  /** La compu que lo tiene. */
  compu: string;
  clase: 'pendiente' | 'pregunta' | 'papel';
  id: string;
  eleccion: string;
  texto?: string;
  quien?: string;
  /** Lo que la persona tuvo a la vista: con otra cosa no se contesta. */
  vio: {
    huella?: string;
    corrida?: string | null;
    pendientes?: string[];
    entregado?: Record<string, string>;
  };
  nombre?: string;
  /** Ya dijo que sí lo revisó. */
  confirmado?: boolean;
  /** Lo que no abrió en esta compu: se le pregunta antes. */
  sinAbrir?: boolean;
  sinFuentes?: boolean;
}

export type Contestado =
  | { ok: true; respuesta: Respondida; para: DeQuien | null }
  | { confirmar: true; texto: string; boton: string }
  | { error: string; otraVersion?: true };

export interface PaseDePregunta {
  trabajo: Trabajo;
  id: string;
  /** A qué compu; sin ella, deja de pasarse. */
  a: string | null;
  nombre?: string;
  quien?: string;
}

export interface PapelEscogido {
  trabajo: Trabajo;
  rubro: string;
  papel: string;
  a: string | null;
  quien?: string;
}

/** Un papel de otra compu, como ella lo nombra. Nunca una ruta. */
export interface DeEsaCompu {
  compu: string;
  id: string;
}

/** Las compus que lo hicieron; sin `uno`, ésta. */
export interface LosDos {
  rubro: string;
  papel: string;
  uno: string | null;
  otro: string;
}

export const entreCompus = {
  responderEquipo: pide<(d: RespuestaAlEquipo) => Contestado>('equipo:responder'),
  pasarPregunta:
    pide<
      (d: PaseDePregunta) => { ok: true; id: string; pasada: Pasada | null } | { error: string }
    >('equipo:pasar'),
  /** De un papel que hicieron dos compus, con cuál se queda el equipo; sin `a`, con el de ésta. */
  escogerPapel: pide<(d: PapelEscogido) => { ok: true } | { error: string }>('equipo:escoger'),
  /** En cuántas cifras no coinciden; `iguales`, si tampoco cambia nada más. */
  cuantoDifieren:
    pideDe<(cual: LosDos) => { cifras: number; iguales: boolean } | { error: string }>(
      'equipo:difieren',
    ),
  /** La copia de su entrega de hoy, si es la que esa compu dejó; con `anexo`, la de algo que se aprueba con él. */
  abrirPapelEquipo:
    pideDe<(cual: DeEsaCompu & { anexo?: number }) => Apertura>('equipo:abrir-papel'),
  /** Una de las fuentes que dice. */
  abrirFuenteEquipo: pideDe<(cual: DeEsaCompu & { i: number }) => Apertura>('equipo:abrir-fuente'),
  /** Uno que ya terminó, por su nombre. */
  abrirHecho: pideDe<(cual: { rubro: string; papel: string }) => Apertura>('equipo:abrir-hecho'),
  /** El programa de trabajo que lleva otra compu. */
  abrirProgramaEquipo: pideDe<() => Apertura>('equipo:abrir-programa'),
};
