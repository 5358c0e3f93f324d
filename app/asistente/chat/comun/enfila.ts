// Cuándo un botón le puede pedir algo al asistente, y qué pasa al acabar un turno con lo que se dejó
// pedido para entonces.

export const TRABAJANDO = 'El asistente está trabajando.';
export const SIN_CONEXION = 'El asistente no está conectado.';

let general: string | null = null;
let copiaInicial: string | null = null;

/** Vale para todo lo que se le pida, hasta que se quite con null. */
export function fijarRazonGeneral(razon: string | null): void {
  general = razon;
}

/** La primera copia de la carpeta del cliente todavía no acaba. */
export function fijarCopiaInicial(razon: string | null): void {
  copiaInicial = razon;
}

export interface ComoPide {
  /** Se le puede decir mientras trabaja: lo lee al acabar el paso. */
  aunqueTrabaje?: boolean;
  /** No necesita la carpeta del cliente. */
  sinCliente?: boolean;
}

/** Por qué ahora no se le puede pedir nada, o null si sí se puede. */
export function razonOcupado({
  conectado,
  ocupado,
  aunqueTrabaje = false,
  sinCliente = false,
}: ComoPide & { conectado: boolean; ocupado: boolean }): string | null {
  if (general) return general;
  if (!conectado) return SIN_CONEXION;
  if (copiaInicial && !sinCliente) return copiaInicial;
  return ocupado && !aunqueTrabaje ? TRABAJANDO : null;
}

export interface FinDeTurno {
  enFila: string | null;
  /** La persona lo detuvo. */
  detenido: boolean;
  /** Claude no va a leer lo que se le mande: se acabó su límite, o le falta la cuenta. */
  sinRespuesta: boolean;
  /** Ya viene otro turno. */
  otroTurno: boolean;
  /** Su botón sigue a la vista. */
  aplica: boolean;
}

export interface Decision {
  mandar?: true;
  quitar?: 'detenido' | 'sin_respuesta' | 'no_aplica';
}

export function alTerminarTurno({
  enFila,
  detenido,
  sinRespuesta,
  otroTurno,
  aplica,
}: FinDeTurno): Decision {
  if (!enFila) return {};
  // Quien detiene quiere que el trabajo pare: volver a pedirlo es un clic.
  if (detenido) return { quitar: 'detenido' };
  if (sinRespuesta) return { quitar: 'sin_respuesta' };
  if (otroTurno) return {};
  return aplica ? { mandar: true } : { quitar: 'no_aplica' };
}
