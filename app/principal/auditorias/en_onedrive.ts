// Qué carpetas no va a ver el resto del despacho, porque no están en su OneDrive.
import type { AltaCheck, AltaForm, Rol } from '../../comun/auditorias/registros.ts';
import type { DeQuien } from './onedrive/registro.ts';
import { sinEsperar } from './sin_esperar.ts';

interface Piezas {
  personas?: () => Promise<number | null>;
  deQuienSon?: (carpetas: readonly string[]) => Promise<Record<string, DeQuien>>;
}

const DIEZ_MINUTOS = 10 * 60_000;

/** Lo dice su ruta: alguna de sus partes empieza con OneDrive. */
export const enOneDrive = (ruta: string): boolean =>
  ruta.split(/[\\/]/).some(parte => /^onedrive/i.test(parte));

export function crearEnOneDrive({ personas, deQuienSon }: Piezas) {
  const cuantas = personas && sinEsperar(personas, DIEZ_MINUTOS);

  return async (alta: AltaForm): Promise<Pick<AltaCheck, 'fuera' | 'de_otra' | 'porLlegar'>> => {
    const fuera = (['cliente', 'legajo'] satisfies Rol[]).filter(
      rol => alta[rol] && !enOneDrive(alta[rol]),
    );
    if (fuera.length === 0 || !cuantas) return {};
    const { dato, llega } = await cuantas();
    if (llega) return { porLlegar: true };
    if ((dato ?? 0) < 2) return {};
    const duenos = await deQuienSon?.(fuera.map(rol => alta[rol]!)).catch(() => null);
    const de = (rol: Rol) => duenos?.[alta[rol]!] ?? null;
    return {
      fuera: fuera.filter(rol => de(rol) === null),
      de_otra: fuera.filter(rol => de(rol) === 'ajena'),
    };
  };
}
