// Cuándo se reinicia la aplicación para instalar la versión que ya bajó, sin cortar nunca a nadie.

/** Los segundos que la persona tiene para decir que espere. */
export const CUENTA = 20;
/** Sin tocar la compu tantos segundos, de noche ya nadie la usa. */
export const INACTIVA_NOCHE = 600;

export interface Hechos {
  /** Hay una versión bajada que se puede instalar. */
  lista?: boolean;
  /** La persona pidió que se instale al terminar lo que corre. */
  alTerminar?: boolean;
  /** Son las horas de la noche que escogió el despacho. */
  madrugada?: boolean;
  /** Los segundos que nadie toca la compu. */
  inactiva?: number;
  /** Esta noche ya no se intenta. */
  saltada?: boolean;
  ocupado?: boolean;
  /** Corre la cuenta regresiva. */
  contando?: boolean;
}

export type MotivoDeReinicio = 'al_terminar' | 'noche';

export interface Decision {
  /** La fila no arranca papeles. */
  retener: boolean;
  accion: 'contar' | 'parar' | null;
  motivo: MotivoDeReinicio;
}

export function decidirReinicio({
  lista = false,
  alTerminar = false,
  madrugada = false,
  inactiva = 0,
  saltada = false,
  ocupado = false,
  contando = false,
}: Hechos): Decision {
  const deNoche = lista && madrugada && !saltada && inactiva >= INACTIVA_NOCHE;
  const retener = lista && (alTerminar || deNoche);
  const motivo = alTerminar ? 'al_terminar' : 'noche';
  if (contando) return { retener, motivo, accion: ocupado || !lista ? 'parar' : null };
  return { retener, motivo, accion: retener && !ocupado ? 'contar' : null };
}
