// Las pantallas por las que se pasa al entrar. Si una no existe, la entrada sigue de largo.
import { vecindad } from '../../../cimientos/piezas/renderer/vecindad.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';

export interface EstadoDeLinux {
  /** Windows trabaja dentro de Linux. */
  activo: boolean;
  listo: boolean;
  /** Espera que la compu se reinicie. */
  pendiente?: unknown;
  corriendo?: boolean;
}

export interface VecinosDeLaEntrada {
  /** Cómo está Linux, leído una vez. */
  linux(): Promise<EstadoDeLinux | null>;
  /** Pinta la pantalla de Linux antes de empezar. `hayTrabajo`: de ahí se puede ir a lo que ya hay en esta compu. */
  pintarLinux(hayTrabajo?: boolean): void;
  /** La persona todavía no dice de qué estado son las leyes que usa. */
  faltanLeyes(): Promise<boolean>;
  /** Pinta la pregunta de las leyes. */
  pintarLeyes(): Promise<unknown>;
  /** Deja escoger los libros de normas del despacho y los sube; contesta lo que salió mal. */
  subirLibros(): Promise<readonly string[]>;
  /** Muestra el papel que espera revisión en esa auditoría, que apenas se abre. */
  verPorRevisar(trabajo: Trabajo): void;
  /** Abre la hoja con que se manda el diagnóstico de lo que falló. */
  mandarDiagnostico(falla: string): unknown;
  /** Lleva a donde se hace ese paso del socio. */
  irALoDelSocio(id: string): unknown;
  /** Abre «Tu equipo» en el reparto de la auditoría. */
  abrirElReparto(): unknown;
  /** Lleva al primer pendiente que le toca contestar a esta persona; contesta si hay. */
  irALosPendientes(): boolean;
  /** Algo espera a esta persona en otra compu de la auditoría. */
  esperanEnOtras(): boolean;
}

export const { vecinos: vecinosDeLaEntrada, poner: ponerVecinosDeLaEntrada } =
  vecindad<VecinosDeLaEntrada>();
