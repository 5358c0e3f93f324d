// Lo que la persona lleva escrito en las tarjetas de cada auditoría, y lo que ya mandó y todavía no se
// sabe si quedó anotado. Esta compu lo recuerda aunque la aplicación se cierre de golpe.
import { esRegistro } from '../../comun/nucleo/formas.ts';
import { almacen } from '../almacen.ts';

export interface Apunte {
  eleccion: string;
  texto: string;
  /** Ya se mandó, con este nombre. */
  quien?: string;
  vez?: string;
}

const llaveDe = (trabajo: string) => `varemo-tarjetas:${trabajo}`;

export function apuntes(trabajo: string): Record<string, Apunte> {
  try {
    const dicho: unknown = JSON.parse(almacen.getItem(llaveDe(trabajo)) ?? '{}');
    return esRegistro(dicho) ? (dicho as Record<string, Apunte>) : {};
  } catch {
    return {};
  }
}

/** Lo que se va escribiendo; vacío, nada. Lo que ya se mandó y no se sabe, se sigue recordando. */
export function apuntarEscrito(
  trabajo: string,
  id: string,
  escrito: Pick<Apunte, 'eleccion' | 'texto'>,
): void {
  const apunte = { ...apuntes(trabajo)[id], ...escrito };
  apuntar(trabajo, id, apunte.texto || apunte.vez ? apunte : null);
}

/** Con null, lo olvida. */
export function apuntar(trabajo: string, id: string, apunte: Apunte | null): void {
  const { [id]: _, ...otros } = apuntes(trabajo);
  const quedan = apunte ? { ...otros, [id]: apunte } : otros;
  if (Object.keys(quedan).length > 0) almacen.setItem(llaveDe(trabajo), JSON.stringify(quedan));
  else almacen.removeItem(llaveDe(trabajo));
}
