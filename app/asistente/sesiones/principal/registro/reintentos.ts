// Lo que la aplicación le vuelve a pedir a un asistente que Claude dejó a medias, sin que nadie esté. Cada
// vez se le da el doble de tiempo: Claude puede no contestar en horas.

export interface PiezasDeReintentos {
  trabaja: (trabajo: string) => boolean;
  quedoAMedias: (trabajo: string) => boolean;
  ahora: () => number;
}

const DIEZ_MINUTOS = 10 * 60_000;

export function crearReintentos(
  { trabaja, quedoAMedias, ahora }: PiezasDeReintentos,
  espera = DIEZ_MINUTOS,
) {
  const van = new Map<string, { veces: number; cuando: number }>();
  return {
    /** Ya se le puede pedir otra vez. */
    toca(trabajo: string): boolean {
      if (!quedoAMedias(trabajo)) {
        van.delete(trabajo);
        return false;
      }
      const suyo = van.get(trabajo) ?? { veces: 0, cuando: ahora() };
      van.set(trabajo, suyo);
      if (trabaja(trabajo)) suyo.cuando = ahora();
      return Math.abs(ahora() - suyo.cuando) >= espera * 2 ** suyo.veces;
    },
    /** Se le volvió a pedir. */
    pedido(trabajo: string): void {
      const suyo = van.get(trabajo);
      if (suyo) van.set(trabajo, { veces: suyo.veces + 1, cuando: ahora() });
    },
  };
}
