// Lo último que el cliente o el equipo contestaron de un pendiente.
import { esRegistro } from '../../nucleo/comun/formas.ts';

export interface Dijeron {
  quien: string;
  texto: string;
}

/** De un pendiente como lo guarda el plugin. Una versión de antes no anotaba de quién era. */
export function dijeronDe(pendiente: object): Dijeron | null {
  const { dijeron, para_el_equipo } = pendiente as Record<string, unknown>;
  if (!esRegistro(dijeron) || typeof dijeron.texto !== 'string' || !dijeron.texto) return null;
  const de = dijeron.de ?? (para_el_equipo ? 'equipo' : 'cliente');
  return { quien: de === 'equipo' ? 'El equipo' : 'El cliente', texto: dijeron.texto };
}
