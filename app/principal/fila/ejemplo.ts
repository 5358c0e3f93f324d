// El límite de uso mientras la aplicación se fotografía.
import type { fila } from '../../comun/fila/puente.ts';
import type { LimitsView } from '../../comun/fila/registros.ts';
import type { Respuestas } from '../../comun/puente/tabla.ts';

/** Lo que se ve; una escena puede poner otro. */
export const foto: { limites: LimitsView | null } = {
  limites: {
    cuando: new Date(2026, 9, 4, 9).getTime(),
    semana: { pct: 41, renueva: 'el 7 de octubre a las 6 p. m.' },
    cinco: { pct: 23, renueva: 'el 4 de octubre a las 2 p. m.' },
    sinCinco: false,
    sinDato: false,
    hace: null,
    ritmo: null,
  },
};

export const ejemplo: Respuestas<typeof fila> = { limites: () => foto.limites };
