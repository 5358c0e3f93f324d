// Lo que se contesta de las fallas mientras la aplicación se fotografía: lo que ponga cada escena.
import type { Parte } from '../../../agenda/mientras/comun/panel.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { fallas } from '../comun/puente.ts';
import type { FallaMandada } from '../comun/registros.ts';

export const foto = {
  /** Lo que se mandó, sea cual sea la tarjeta que lo pida. */
  mandada: null as FallaMandada | null,
  /** Las que halló el asistente en la auditoría abierta. */
  delAsistente: [] as readonly Parte[],
};

export const ejemplo: Respuestas<typeof fallas> = {
  fallaActualizacion: () => null,
  fallaMandada: () => foto.mandada,
  fallaVista: () => true,
};
