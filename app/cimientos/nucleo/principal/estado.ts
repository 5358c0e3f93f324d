// Lo que todo el proceso principal comparte de la aplicación abierta.
import type { Ventana } from '../../../../escritorio/tipos.ts';
import type { Aviso } from '../../puente/comun/tabla.ts';
import type { MarcaDeCorrida, Motivo } from './cierres.ts';

export interface Estado {
  ventana: Ventana | null;
  /** «Abriendo Varemo…», hasta que la ventana toma su lugar. */
  abriendo: Ventana | null;
  /** Ya se vio una vez. Antes de eso, la ventana todavía no tiene nada pintado. */
  ventanaLista: boolean;
  /** Mientras la ventana se pinta por primera vez: los programas la esperan, para no quitarle procesador. */
  pintandose: Promise<unknown> | null;
  /** La carpeta de trabajo de la auditoría abierta. */
  carpeta: string | null;
  /** El plan de Claude que cuenta en esta compu (`pro`, `max_5x`…), si se sabe. */
  plan: string | null;
  /** Hay un Claude Code más nuevo que falla: lo que se abra no se actualiza solo. */
  claudeFrenado: boolean;
  /** Ya se sabe que sí se cierra: nadie vuelve a preguntar. */
  saliendo: boolean;
  /** Por qué se cierra; null es que la persona escogió salir. */
  motivoSalida: Motivo | null;
  /** Lo que dejó dicho la corrida anterior, si se cayó. En Windows tarda unos segundos en saberse. */
  seCayo: Promise<Partial<MarcaDeCorrida> | null>;
}

export const crearEstado = (): Estado => ({
  ventana: null,
  abriendo: null,
  ventanaLista: false,
  pintandose: null,
  carpeta: null,
  plan: null,
  claudeFrenado: false,
  saliendo: false,
  motivoSalida: null,
  seCayo: Promise.resolve(null),
});

export { comoTrabajo } from '../../puente/comun/trabajo.ts';

/** Le manda un aviso a la página; sin ventana, se pierde. */
export function avisar<T>(
  estado: Estado,
  { canal }: Aviso<T>,
  ...[dato]: T extends void ? [] : [T]
) {
  estado.ventana?.decir(canal, dato);
}
