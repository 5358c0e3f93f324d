// La hoja abierta: una apertura es un objeto, y la respuesta que pidió otra ya no es de ésta.
import type { ComentarioEscrito, ImagenGuardada, TipoDeComentario } from '../comun/registros.ts';

export type Captura = Extract<ImagenGuardada, { ruta: string }>;

export interface Comentando {
  readonly tipo: TipoDeComentario;
  readonly pantalla: string;
  captura: Captura | null;
  /** Mientras la de la ventana se hace cuadros. */
  llega: Promise<void> | null;
  /** La puso la persona: no va borrosa. */
  propia: boolean;
  /** Ya salió con su comentario, y con él se borró. */
  salio: boolean;
  /** Lo que aceptó la revisión, y lo único que se puede mandar. */
  revisado: ComentarioEscrito | null;
  /** Lo último que se mandó desde aquí, si espera la conexión; otro de `antes` puede decir lo mismo. */
  espera: { texto: string; antes: readonly string[] } | null;
}

/** Null con la hoja cerrada. */
export let comentando: Comentando | null = null;

export function ponerComentando(nuevo: Comentando | null): void {
  comentando = nuevo;
}
