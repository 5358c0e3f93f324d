// Lo que la nube guarda de la calidad del despacho. Todo se agrega: lo que alguien decidió antes sigue aquí.
import type { Despacho } from '../datos.ts';
import type { Amenaza } from './amenazas.ts';
import type { Consulta } from './consultas.ts';
import type { Deficiencia } from './deficiencias.ts';
import type { Evaluacion } from './evaluacion.ts';
import type { Ciclo, Inspeccion, Terminada } from './inspecciones.ts';
import type { Aprobacion, RiesgoPropio, Valoracion } from './matriz.ts';
import type { DelTutor } from './tutor.ts';

export interface Calidad {
  valoraciones: Valoracion[];
  propios: RiesgoPropio[];
  aprobaciones: Aprobacion[];
  ciclos: Ciclo[];
  /** Las que se pueden inspeccionar, por su empresa y su ejercicio. */
  terminadas: Record<string, Terminada>;
  inspecciones: Inspeccion[];
  deficiencias: Deficiencia[];
  consultas: Consulta[];
  amenazas: Amenaza[];
  evaluaciones: Evaluacion[];
  tutor: DelTutor[];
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
