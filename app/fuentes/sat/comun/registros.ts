// Lo que se ha bajado del SAT de una auditoría y lo que se halló en ello.
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import type { Lista69b } from './lista69b.ts';

export interface Folios {
  total: number;
  bajados: number;
  faltan: number;
}

/** En qué va la bajada. Vacío: nunca se ha bajado nada. */
export interface Avance {
  ejercicio?: string;
  /** De qué empresa es lo que se bajó. */
  rfc?: string;
  /** Las partes en que se pide el año. */
  rangos?: number;
  hechos?: number;
  registros?: number;
  falta_segundos?: number;
  terminado?: boolean;
  /** Un año que sigue corriendo, hasta qué día llegó. */
  hasta?: string;
  folios?: Folios;
}

/** Cómo acabó la última corrida. */
export interface Fin {
  ok: boolean;
  terminado?: boolean;
  detenido?: boolean;
  /** La e.firma no sirvió: al SAT no se le pidió nada. */
  efirma?: boolean;
  ocupado?: boolean;
  /** El SAT entregó menos de lo que dijo tener. */
  incompleto?: boolean;
  error?: string;
  que_hacer?: string;
  /** El nombre de lo que falló. */
  por?: string;
  /** Por qué no se pudo comparar con las facturas del cliente lo que llegó. */
  sin_comparar?: string;
}

export interface Prueba {
  id: string;
  titulo: string;
  cuantos: number;
  /** De las que le faltan al cliente, las que todavía no se bajan del SAT. */
  por_bajar?: number;
  monto: number;
  que_hacer: string;
  fundamento: string;
  ejemplos: { uuid: string; fecha: string; monto: number; lado?: string }[];
}

export interface Pruebas {
  ok: boolean;
  cuando: string;
  /** Cuántos comprobantes se habían bajado entonces. */
  registros?: number;
  /** No faltaba nada, ni del SAT ni de la carpeta del cliente. */
  completo?: boolean;
  aviso?: string;
  nota?: string;
  pruebas: Prueba[];
}

/** Bajar los datos del año, o las facturas que le faltan al cliente. */
export type Que = 'bajar' | 'xml';

/** La que nombra el certificado de la e.firma: la persona la confirma antes de bajar nada. */
export interface Empresa {
  rfc: string;
  nombre: string;
}

export interface SatState {
  /** De cuál auditoría es. */
  trabajo: Trabajo;
  estado: Avance;
  pruebas: Pruebas | null;
  lista69b: Lista69b | null;
  corriendo: boolean;
  que: Que | null;
  /** Los nombres de los archivos de la e.firma; la página nunca sabe dónde están. */
  cer: string | null;
  key: string | null;
  empresa?: Empresa | null;
  fin?: Fin | null;
}

/** Un paso de la bajada, como lo va diciendo el programa. */
export type Paso = Avance & Partial<Folios> & { trabajo: Trabajo; evento: string };
