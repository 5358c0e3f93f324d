// Lo que la página pide de la rutina del día, y lo que se le avisa.
import { avisa, pide, pideDe, type Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import type { Horario, RutinaVista } from './horario.ts';

/** Le toca a la página mandarle la revisión al asistente. */
export interface TocaRutina {
  /** De cuál auditoría. */
  trabajo: Trabajo;
  /** A su hora, la aplicación o la compu estaban cerradas. */
  atrasada: boolean;
  hora: string;
  /** «ayer», «el viernes»: el día en que le tocaba, si no es hoy. */
  dia?: string | undefined;
}

export interface AvisoDeRutina {
  /** «otra»: la hace otra compu del despacho, y `texto` lo dice. */
  tipo: 'pregunta' | 'agotado' | 'otra';
  texto?: string;
  /** De cuál auditoría es la que hace otra. */
  trabajo?: Trabajo;
  /** Cuánto lleva la semana de Claude, y cuándo se renueva. */
  pct?: number;
  renueva?: string | null;
}

export const rutina = {
  rutina: pide<() => RutinaVista>('rutina:leer', { callada: true }),
  guardarRutina: pide<(horario: Horario) => RutinaVista>('rutina:guardar'),
  /**
   * Entre las compus de una auditoría, le toca a ésta. Se pregunta cuando ya se puede pedir: quien la aparta y no la
   * hace se la quita a las demás.
   */
  apartarRutina: pideDe<() => boolean>('rutina:apartar'),
  /** La revisión ya le llegó al asistente; `boton`, si la pidió la persona. */
  rutinaCorrio: pide<(como: { trabajo: Trabajo; boton?: boolean }) => boolean>('rutina:corrio'),
  responderRutina: pide<(decision: 'seguir' | 'pausar') => RutinaVista | null>('rutina:responder'),
  alTocaRutina: avisa<TocaRutina>('rutina:toca'),
  alAvisoRutina: avisa<AvisoDeRutina>('rutina:aviso'),
};
