// Lo que alguien le cambiaría a un papel terminado, como lo enseña el panel.
import type { Pill } from '../../../cimientos/piezas/comun/pastilla.ts';
import type { DeOtra } from '../../../equipo/entre_compus/comun/registros.ts';
import type { EnsenadoEnOtra, Tapado } from './tapados.ts';

/** Cómo llegó: arreglado a mano, para hacerse ya, para la rutina o de una revisión. */
export type Via = 'mejorado' | 'ya' | 'rutina' | 'revision';
export type Causa = 'instructivo' | 'regla' | 'las_dos';

export interface EstadoDeRegla extends Pill {
  nota: string;
}

/** Entró sola: por qué, con qué se probó y quién la autorizó. */
export interface Entro {
  fecha: string | null;
  porque: string | null;
  evidencia: string | null;
  empresas: number | null;
  /** Su foto de antes y después, desde la carpeta de la auditoría. */
  foto: string | null;
  /** Lo que aceptó el socio que firma; vacío si sólo se sabe que lo autorizó, y null si no. */
  socio: string | null;
}

export interface Mejora {
  id: string;
  fecha: string;
  /** Nada si es de una versión de antes. */
  ejercicio: string | null;
  rubro: string;
  papel: string;
  quien: string;
  texto: string;
  via: Via;
  tono: Pill['tono'];
  estado: string;
  nota: string | null;
  destinos: readonly string[];
  /** Cambió la forma del papel. */
  forma: boolean;
  /** Cuántas celdas cambia la versión de la persona; de Word, cuántos párrafos. */
  cambios: number | null;
  deWord?: boolean;
  nivel: string | null;
  entro: Entro | null;
  deshacer: boolean;
  /** El pendiente con que se le propone al socio. */
  pendiente: string | null;
  causa: Causa | null;
  /** La regla general que propone, mientras no salga: se enseña entera antes de mandarla. */
  regla?: string;
  /** Cómo va la regla general que propuso. */
  reglaEstado: EstadoDeRegla | null;
  /** La anotó otra compu, y en cuál está cada una cuando son de varias. */
  deOtra?: DeOtra;
  donde?: string;
}

export interface DeLasMejoras {
  ensenado: readonly EnsenadoEnOtra[] | null;
  mejoras: readonly Mejora[] | null;
  tapados: readonly Tapado[] | null;
}
