// La gente y las compus del despacho: como las da la nube y como se pintan.
import type { Datos, Papel } from '../../../cimientos/nube/comun/registros.ts';
import type { ASuCargo } from './a_su_cargo.ts';

export type { Socio } from '../../../cimientos/nube/comun/registros.ts';

/** El id de quien tiene la cuenta del despacho: no sale en la lista de la gente que invitó. */
export const TITULAR = 'titular';

/** Quien cambia el papel del titular es él mismo. */
export const papelSinCambiar = (id: string): string =>
  `No se pudo cambiar ${id === TITULAR ? 'tu' : 'su'} papel`;

export type Lugar = 'estandar' | 'premium';
export const esLugar = (valor: unknown): valor is Lugar =>
  valor === 'estandar' || valor === 'premium';
export type EstadoDePersona = 'activa' | 'invitada' | 'invitacion_vencida' | 'sin_acceso';

/** Una persona, como la da la nube. Lo que una nube anterior no mande, falta. */
export interface PersonaDeLaNube extends Datos {
  id: string;
  nombre: string;
  estado: string;
  ultimo?: string;
  compus?: number;
  rol?: string | null;
  administra?: boolean;
  /** Cuántas auditorías ve, por cada razón. */
  ve?: Readonly<Record<string, number>>;
  /** Las huellas de lo que se queda sin nadie si se va. */
  a_su_cargo?: Datos;
  lugar?: { lugar?: string | null; no_se?: boolean; quien?: string } | null;
  problema?: { problema?: string; desde?: string } | null;
  invitacion_vence?: string;
  baja?: string;
  yo?: boolean;
}

export interface TitularDeLaNube {
  rol?: string | null;
  por_omision?: boolean;
  asignado?: string | null;
  /** Se puede invitar otra compu suya. */
  otra_compu?: boolean;
}

export interface CompuDeLaNube {
  compu: string;
  de: string;
  nombre?: string;
  primera?: string;
  ultima?: string;
  /** Los momentos de esos dos días, y las auditorías que lleva; faltan con una nube de antes. */
  entro?: string;
  vista?: string;
  lleva?: readonly string[];
  /** Los años que no lleva ninguna otra, con lo último que se supo de su respaldo. */
  solas?: readonly Datos[];
  /** De la única del titular, las que él firma. */
  firma?: readonly string[];
  esta?: boolean;
  quitada?: string;
  quito?: string;
  /** Falta con una nube de antes: las del titular sólo las quita él. */
  puede_quitar?: boolean;
}

export interface PersonRow {
  id: string;
  nombre: string;
  estado: string;
  tono: string;
  etiqueta: string;
  detalle: string;
  /** Lo que falla en su compu, y qué hacer. */
  problema: { texto: string; arreglo: string } | null;
  /** Qué auditorías ve y por qué. */
  ve: string | null;
  aSuCargo: ASuCargo | null;
  lugar: { lugar: Lugar | null; noSe: boolean; texto: string } | null;
  vence: string | null;
  rol: Papel | null;
  administra: boolean;
  yo: boolean;
  puedeRol: boolean;
  puedeNombre: boolean;
  puedeAdministra: boolean;
  /** Lo que dicen sus botones; lo que hacen lo dice `estado`. */
  quitar: string | null;
  invitar: string;
}

export interface PeopleView {
  soyTitular: boolean;
  titular: {
    rol: Papel | null;
    porOmision: boolean;
    /** Falta si la nube no lo dice aparte. */
    asignado?: Papel | null;
    sinElegir: boolean;
    texto: string;
    /** Quien la ve es el titular, y su nube le da otra invitación. */
    otraCompu: boolean;
  };
  nota: string | null;
  personas: PersonRow[];
  /** Sólo para el titular: como lo ve su equipo. */
  miNombre?: string;
  /** Para quien administra con él. */
  nombreTitular?: string;
}

export interface ComputerRow {
  compu: string;
  titulo: string;
  detalle: string;
  esta: boolean;
  quitada: boolean;
  /** De quien mira la lista. */
  tuya: boolean;
  /** De quien tiene la cuenta del despacho, vista por alguien más. */
  delTitular: boolean;
  puedeQuitar: boolean;
  /** Lo que se pierde de vista si se le quita el acceso, con lo que se sabe de su respaldo; vacío si nada. */
  soloAhi: string;
  /** Las que se quedan sin quien las firme; vacío si ninguna. */
  sinFirma: string;
}

export interface InvitationResult {
  id: string;
  vence: string;
  /** Lo que pega la persona invitada: un código de una sola vez y la llave del despacho. */
  invitacion: string;
}

export type ConError<T> = T | { error: string };
