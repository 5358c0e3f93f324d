// Cómo se presenta un tema. En su `tema.ts` dice qué necesita de los demás (`Necesita`) y, en `da`, lo
// que pone en la casa; quien lo junta todo está en `app/casa/principal/`.
import type { Fuente } from '../../panel/principal/fuentes.ts';
import type { Sigue } from '../../panel/principal/vuelta.ts';
import type { TrabajoEnCurso } from './despierta.ts';
import type { Ritmo } from './reloj.ts';

type Tarea = () => unknown;

/** Lo que un tema hace cuando cambia la auditoría abierta. */
export interface SigueAuditorias {
  /** En pantalla está otra, o ninguna. */
  enVista?(trabajo: string | null): unknown;
  /** Se abrió una; `otra` dice si no era la que ya estaba. Corre después de contestarle a la página. */
  abierta?(trabajo: string, otra: boolean): unknown;
  /** Se dejó de trabajar en ella; si se quitó de la compu, se detiene también lo que hacía. `hoy`: sólo cambió a esa carpeta. */
  cerrada?(trabajo: string, quitada: boolean, hoy?: string): unknown;
}

export interface Da {
  /** Lo que le contesta a la página. */
  respuestas?: object;
  /** Lo que contesta en su lugar mientras la aplicación se fotografía. */
  ejemplo?: object;
  /** Lo que enseña en el panel. */
  claves?: Readonly<Record<string, Fuente<unknown>>>;
  /** Lo que corre solo, y a qué hora. */
  ritmo?: Partial<Ritmo>;
  /** Lo que se perdería al salir ahora. */
  trabajo?: () => Partial<TrabajoEnCurso>;
  /** Lo que apaga al salir. */
  alSalir?: readonly Tarea[];
  /** Lo que hace cuando la persona vuelve a la ventana. */
  alEnfocar?: Tarea;
  /** Lo que quita al abrir, de lo que dejó una corrida anterior. */
  limpiezas?: readonly Tarea[];
  /** Lo que hace cuando cambia la auditoría abierta. */
  sigueAuditorias?: SigueAuditorias;
  /** Lo que hace cuando cambia el panel. */
  siguePanel?: Sigue;
  /** Lo que revisa en cada vuelta de la fila, antes de despachar. */
  pasosDeLaFila?: readonly Tarea[];
}

/** Lo que dan todos, para quien lo junta. Se pregunta al usarlo: mientras se arman, todavía no están. */
export interface Todos {
  dan<Clase extends keyof Da>(clase: Clase): readonly NonNullable<Da[Clase]>[];
}
