// Lo que la página pide de las pláticas aparte del chat, y lo que ellas le cuentan.

import type { SessionEvent } from '../../../asistente/sesiones/comun/eventos.ts';
import { avisa, pide, pideDe } from '../../../cimientos/puente/comun/tabla.ts';
import type { ClarificationEntry, DeQue, DeUnaCopia, MensajeDeAclaracion } from './aclaraciones.ts';

export interface AbrirAclaracion extends DeQue {
  /** La que se continúa; sin ella, una nueva. */
  id?: string | null;
  nota?: string | null;
}

/** La plática de quien la decide viendo su copia: siempre es nueva, y al acabar no queda nada de ella. */
export interface AbrirADistancia {
  copia: DeUnaCopia;
  correccion: string;
}

/** Mientras la persona la leía la decidió alguien más: volver a intentarlo no sirve. */
export const YA_SE_DECIDIO =
  'Esa corrección ya no espera que la platiques: se decidió mientras tanto.';

export interface AclaracionAbierta extends ClarificationEntry {
  /** Lo último que el asistente propuso en ella, y la persona no ha confirmado. */
  propuso?: Record<string, unknown> | null;
  /** Todavía está contestando lo último que se le dijo. */
  contesta?: boolean;
}

export interface MensajeDePlatica {
  id: string;
  texto: string;
  /** Rutas de los archivos que van con él. */
  adjuntos?: string[];
}

export const aclaraciones = {
  aclaraciones: pideDe<(sobre?: DeQue | null) => ClarificationEntry[]>('aclaracion:lista', {
    callada: true,
  }),
  historialAclaracion: pide<(id: string) => MensajeDeAclaracion[]>('aclaracion:historial', {
    callada: true,
  }),
  abrirAclaracion:
    pideDe<(pedido: AbrirAclaracion) => AclaracionAbierta | { error: string } | null>(
      'aclaracion:abrir',
    ),
  enviarAclaracion:
    pide<(mensaje: MensajeDePlatica) => boolean | { error: string }>('aclaracion:enviar'),
  /** La deja para otro día. */
  cerrarAclaracion: pide<(id: string) => true>('aclaracion:cerrar'),
  /** La borra: ya quedó. */
  limpiarAclaracion: pideDe<(id: string) => ClarificationEntry | null>('aclaracion:limpiar'),
  abrirPlaticaDistancia:
    pide<(pedido: AbrirADistancia) => { id: string } | { error: string } | null>(
      'distancia:platica',
    ),
  limpiarPlaticaDistancia: pide<(id: string) => true>('distancia:platica-limpiar'),
  alAclaracion: avisa<{ id: string; ev: SessionEvent }>('aclaracion:evento'),
};
