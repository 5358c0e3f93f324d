// Lo que la nube guarda de la calidad del despacho. Todo se agrega: lo que alguien decidió antes sigue aquí.
import type { Despacho } from '../datos.ts';

declare module '../datos.ts' {
  interface Despacho {
    /** Lo demás de su registro de calidad. */
    calidad?: Calidad;
  }
}

/** Lo que guarda cada tema lo agrega él, con su tipo. */
export interface Calidad {
  /** Lo último que mandó cada persona: si no le llegó la respuesta, lo manda otra vez. */
  ultimos: Record<string, { dicho: string; ahora: number }>;
}

export function calidadDe(despacho: Despacho): Calidad {
  despacho.calidad ??= {
    valoraciones: [],
    propios: [],
    aprobaciones: [],
    ciclos: [],
    terminadas: {},
    inspecciones: [],
    deficiencias: [],
    consultas: [],
    amenazas: [],
    evaluaciones: [],
    tutor: [],
    ultimos: {},
  };
  return despacho.calidad;
}
