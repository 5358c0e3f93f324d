// Lo que la revisión de la compu toma de otras pantallas.
import { vecindad } from '../../../cimientos/piezas/renderer/vecindad.ts';

export interface VecinosDeCompu {
  /** Vuelve a decidir por dónde se entra. */
  entrar(): unknown;
  /** Sigue una preparación de Linux que se quedó a medias, en su pantalla; contesta si había una. */
  retomarLinux(): Promise<boolean>;
  /** Empieza a preparar Linux sin volver a revisar la compu. */
  prepararLinux(): unknown;
  /** Lo que dice el aviso de arriba mientras falta preparar Linux, o null si ya está. */
  avisoDeLinux(): string | null;
  /** Lleva a preparar Linux. */
  irALinux(): unknown;
  /** Vuelve a bajar los paquetes que faltan. */
  bajarPaquetes(): Promise<unknown>;
}

export const { vecinos, poner: ponerVecinosDeCompu } = vecindad<VecinosDeCompu>();
