// Lo que la aplicación y quien la fotografía se dan uno al otro.
import type { CorrerPrograma } from '../app/cimientos/programas/principal/tipos.ts';
import type { Ventana } from '../escritorio/tipos.ts';

/** La aplicación abierta, como la necesita quien la fotografía. */
export interface Fotografiada {
  ventana: Ventana;
  /** Ya se marcó lista, en su primer cuadro. */
  lista(): boolean;
  /** El tamaño de letra de la ventana: su clave y cuánto agranda. */
  letra(): { tamano: string; factor: number };
  plataforma: NodeJS.Platform;
  /** En Windows, se mueve el cursor de la compu. */
  cursorReal: boolean;
  /** Lo que va antes del nombre de cada foto: una carpeta y cómo empieza el archivo. */
  prefijo: string;
  /** La hora del cielo. */
  hora: number;
  /** Lo que se le pregunta de verdad al asistente al final, si se pidió. */
  pregunta: string | null;
  vueltaDelPanel(): Promise<void>;
  /** Para enseñar lo que de verdad contesta un programa. */
  programa: CorrerPrograma;
  salir(): Promise<void>;
}

/** Lo que hay en la parte de las fotos, que sólo se lee al tomarlas. */
export interface ParteDeFotos {
  decirConsola(ventana: Ventana): void;
  tomarFotos(app: Fotografiada): Promise<void>;
}
