// Lo que la persona lleva escrito en las tarjetas de cada auditoría: sigue ahí al volver a ella, y en cualquiera
// de sus años, que enseñan las mismas.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { loQueSiguio } from '../../../cimientos/piezas/comun/borradores.ts';
import { almacen } from '../../../cimientos/piezas/renderer/almacen.ts';
import { partesDe } from '../../../cimientos/puente/comun/trabajo.ts';

export interface Apunte {
  /** El botón que abrió la caja. */
  eleccion: string;
  texto: string;
  /** La persona la cerró sin mandarlo: sigue en su caja, que ya no se abre sola. */
  cancelada?: boolean;
}

const llaveDe = (trabajo: string) => `varemo-tarjetas:${partesDe(trabajo).carpeta}`;

export function apuntes(trabajo: string): Record<string, Apunte> {
  try {
    const dicho: unknown = JSON.parse(almacen.getItem(llaveDe(trabajo)) ?? '{}');
    return esRegistro(dicho) ? (dicho as Record<string, Apunte>) : {};
  } catch {
    return {};
  }
}

/** Con null, lo olvida. */
export function apuntar(trabajo: string, id: string, apunte: Apunte | null): void {
  const { [id]: _, ...otros } = apuntes(trabajo);
  const quedan = apunte?.texto ? { ...otros, [id]: apunte } : otros;
  if (Object.keys(quedan).length > 0) almacen.setItem(llaveDe(trabajo), JSON.stringify(quedan));
  else almacen.removeItem(llaveDe(trabajo));
}

/** Ya se contestó con ese texto: lo que siguió escribiendo mientras se anotaba se queda. */
export function olvidarLoMandado(trabajo: string, id: string, mandado: string): void {
  const apunte = apuntes(trabajo)[id];
  const sigue = loQueSiguio(apunte?.texto ?? '', mandado);
  apuntar(trabajo, id, apunte && sigue ? { ...apunte, texto: sigue } : null);
}
