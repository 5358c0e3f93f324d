// Qué carpetas no va a ver el resto del despacho, porque no están en su OneDrive.
import type { AltaForm } from '../../../cimientos/nucleo/comun/alta.ts';
import type { DeQuien } from '../../../cimientos/onedrive/principal/registro.ts';
import { sinEsperar } from './sin_esperar.ts';

export interface PiezasDeOneDrive {
  personas?: () => Promise<number | null>;
  deQuienSon?: (carpetas: readonly string[]) => Promise<Record<string, DeQuien>>;
}

interface LoQueNoVen {
  fuera?: ('cliente' | 'legajo')[];
  de_otra?: ('cliente' | 'legajo')[];
  porLlegar?: true;
}

const DIEZ_MINUTOS = 10 * 60_000;

/** Lo dice su ruta: alguna de sus partes empieza con OneDrive. */
export const enOneDrive = (ruta: string): boolean =>
  ruta.split(/[\\/]/).some(parte => /^onedrive/i.test(parte));

export function crearEnOneDrive({ personas, deQuienSon }: PiezasDeOneDrive) {
  const cuantas = personas && sinEsperar(personas, DIEZ_MINUTOS);

  return async (alta: Pick<AltaForm, 'cliente' | 'legajo'>): Promise<LoQueNoVen> => {
    const fuera = (['cliente', 'legajo'] as const).filter(
      rol => alta[rol] && !enOneDrive(alta[rol]),
    );
    if (fuera.length === 0 || !cuantas) return {};
    const { dato, llega } = await cuantas();
    if (llega) return { porLlegar: true };
    if ((dato ?? 0) < 2) return {};
    const duenos = await deQuienSon?.(fuera.map(rol => alta[rol]!)).catch(() => null);
    const de = (rol: 'cliente' | 'legajo') => duenos?.[alta[rol]!] ?? null;
    return {
      fuera: fuera.filter(rol => de(rol) === null),
      de_otra: fuera.filter(rol => de(rol) === 'ajena'),
    };
  };
}
