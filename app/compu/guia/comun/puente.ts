// Lo que la página pide de los primeros pasos y de los de cada papel.
import { avisa, pide, type Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import type { EstadoDeGuia, LoTuyoState } from './estado.ts';

export interface MarcaDeParte {
  /** Se picó su botón. */
  visto?: string;
  saltar?: string;
  cerrar?: true;
}

export interface MarcasDeGuia {
  saltar?: string;
  /** Los pasos esperan en el aviso de arriba. */
  despues?: boolean;
  /** Ya no se ofrecen. */
  cerrar?: true;
  socio?: MarcaDeParte;
  encargado?: MarcaDeParte;
  juntos?: { cerrar: true };
}

export interface PermisoDeAvisos {
  ok?: true;
  /** La compu le está preguntando a la persona. */
  pregunta?: true;
  error?: string;
  /** Abrir la configuración puede servir. */
  ajustes?: boolean;
}

export const guia = {
  guia: pide<() => EstadoDeGuia>('guia:estado'),
  marcarGuia: pide<(marcas: MarcasDeGuia) => EstadoDeGuia>('guia:marcar'),
  permisoAvisos: pide<() => PermisoDeAvisos>('guia:avisos'),
  ajustesAvisos: pide<() => boolean>('guia:ajustes-avisos'),
  pruebaGuia: pide<() => { ok?: true; trabajo?: string; error?: string }>('guia:prueba'),
  /** Deja abierta la empresa de prueba; falso si ya no hay. */
  /** La empresa de prueba en el año de su papel, ya abierta; null si no hay. */
  abrirPrueba: pide<() => Trabajo | null>('guia:abrir-prueba'),
  /** Un paso de «Lo tuyo» se hizo en otra pantalla. */
  alTuyo: avisa<LoTuyoState | null>('guia:tuyo'),
};
