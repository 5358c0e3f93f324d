// Lo que se le pide a quien baja e instala las versiones. Otro instalador, como el propio de un sistema,
// sólo tendría que cumplir esto.
import type { EventEmitter } from 'node:events';

export interface Sucesos {
  busca: [];
  /** Hay una más nueva, y se empieza a bajar. */
  hay: [];
  /** Está completa y lista para instalarse. */
  bajada: [{ version: string }];
  /** Ya la tiene el instalador del sistema: de aquí en adelante se instala al salir. */
  entregada: [];
  no_hay: [];
  error: [unknown];
}

export interface Updater extends EventEmitter<Sucesos> {
  /** Baja sola la que encuentre. */
  bajaSola: boolean;
  /** Instala lo bajado al salir de la aplicación. */
  instalaAlSalir: boolean;
  /** Instalaría una más vieja que la que corre. */
  permiteAnteriores: boolean;
  /** De cuál descripción se entera: `latest` es la de todos. */
  canal: string | null;
  registro: Record<'info' | 'warn' | 'error', (...valores: unknown[]) => void> | null;
  /** Lo que falle se dice también en su suceso `error`. */
  buscar(): Promise<unknown>;
  /** Sale de la aplicación e instala: `callado`, sin ventanas; `reabre`, la vuelve a abrir después. */
  instalar(opciones: { callado: boolean; reabre: boolean }): void;
}
