// Lo que el alta les pregunta a otras pantallas sin conocerlas.

import type {
  AltaCheck,
  DatosDelAlta,
  FirmAuditRow,
  Rol,
  TeamNoteCheck,
} from '../../../../cimientos/nucleo/comun/alta.ts';
import { vecindad } from '../../../../cimientos/piezas/renderer/vecindad.ts';
import type { EstadoAlta } from '../../comun/formulario.ts';

export type EstadoUnion = TeamNoteCheck['estado'] | 'elegir' | 'buscando';

export interface VecinosDelAlta {
  /** Ya quedó guardada; `seVe`: y es la abierta. Sin esto, la persona entra directo a ella. */
  alGuardar(datos: DatosDelAlta, seVe: boolean): void;
  /** El formulario se muestra: se pone al día lo que va arriba de él (`#alta-arriba`). */
  alAbrir(): void;
  /** Pinta la tarjeta de unirse (`#alta-union`); contesta cómo va, o null si no se une a ninguna. */
  pintarUnion(revision: AltaCheck | null): EstadoUnion | null;
  /** La persona cambió el nombre o el año: ya no es a la que se unía. */
  dejarUnion(): void;
  /** Empieza a unirse a una que lleva otra compu del despacho; `suyas`, con las carpetas que ya se escogieron. */
  unirme(una: FirmAuditRow, suyas?: Partial<EstadoAlta>): unknown;
  /** La tarjeta de una carpeta que la Mac no deja leer. `elegirOtra` abre el elegidor. */
  permiso(rol: Rol, ruta: string, elegirOtra: () => unknown): HTMLElement;
  /** La caja con que esta compu se conecta a Microsoft, para las ligas. */
  conectar(alListo: () => void): HTMLElement;
  /** Se sale del alta de una auditoría que cambió de lugar. */
  alSalirMudando(): Promise<unknown>;
}

export const { vecinos: vecinosDelAlta, poner: ponerVecinosDelAlta } = vecindad<VecinosDelAlta>();
