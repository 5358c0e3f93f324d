// Lo que la página cambia de las reglas del despacho.
import type { Datos } from '../../../cimientos/nube/comun/registros.ts';
import { pide } from '../../../cimientos/puente/comun/tabla.ts';
import type { CambioDeReglas } from './registros.ts';
import type { VistaDeParametros, VistaDePesos } from './vista.ts';

/** Como quedaron en la nube. */
export type ReglasGuardadas = Datos & {
  ok: true;
  parametrosVista: VistaDeParametros | null;
  puntajeVista: VistaDePesos | null;
  /** Se pidió que el socio apruebe la planeación, y todavía no tiene dónde verla. */
  sinCopia?: boolean;
};

export const reglas = {
  guardarReglas:
    pide<(cambio: CambioDeReglas) => ReglasGuardadas | { error: string }>('reglas:guardar'),
};
