import { vistaActual } from '../marco/vistas.ts';
import { FOTO } from '../pagina.ts';

/** Lo que sale solo sobre el panel espera a que el panel se vea, y lo vuelve a intentar después. */
export const flotanteEspera = (): boolean => !FOTO && vistaActual !== 'asistente';
