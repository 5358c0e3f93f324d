// Las preguntas que el asistente deja mientras trabaja, como las ve la página: cada una es una tarjeta.

/** Lo que diría la ficha de la empresa. */
export interface ParaLaFicha {
  seccion: number | null;
  papel: string | null;
  que: string | null;
  operacion: 'agregar' | 'cambiar';
  texto: string;
  antes: string | null;
}

export interface RespuestaDada {
  quien: string;
  t: string;
  eleccion: string;
  /** Cómo se lee en el chat. */
  visible: string;
  texto: string | null;
  /** La marca del clic que la dio. */
  vez: string | null;
}

/** Lo que un botón ya deja dicho: el asistente sólo le pone su fecha, sin preguntarlo en una tarjeta. */
export type ConUnClic = 'carta' | 'independencia' | 'presentado';

/** Lo que no trae es null. */
export interface Tarjeta {
  /** «Q12»: así la nombra el asistente. */
  id: string;
  t: string | null;
  tipo: string;
  estado: string;
  titulo: string | null;
  /** El año del que es, si es de uno. */
  ejercicio?: string | null;
  /** El año cuya materialidad decide, si es la que la recomienda. */
  materialidadDe?: string | null;
  /** Con “Así” se anota lo que dice: la huella de eso, y si le toca sólo a quien dirige la auditoría. */
  anota?: { leido: string | null; quienDirige: boolean };
  /** Abre un cambio en un legajo cerrado: eso se contesta en su compu. */
  delLegajo?: boolean;
  pregunta: string | null;
  recomendacion: string | null;
  evidencia: string | null;
  fundamento: string | null;
  /** El nombre de su archivo o página, nunca su ruta, y de dónde es. */
  fuente: string | null;
  fuenteDe: string | null;
  /** Por qué el asistente revisor no la aprobó solo. */
  duda: string | null;
  ficha: ParaLaFicha | null;
  /** Lo que decía antes de que se corrigiera como pidió la persona. */
  corregida: { antes: string | null } | null;
  /** Por qué choca lo que pidió la persona. */
  aviso: { tipo: string; texto: string; fuente: string | null; cita: string | null } | null;
  que: string | null;
  /** La corrección de la que avisa: «C4». */
  correccion: string | null;
  /** Quién pidió lo que choca; sin esto, quien la lee. */
  pidio?: string;
  /** Quién la decide si se insiste; sin esto, el socio que firma. */
  decide?: 'encargado' | 'nadie';
  /** Deja un papel fuera del alcance: también con su fundamento la decide el socio. */
  saca?: true;
  /** El legajo de su año ya se cerró: lo que choca ya no entra, y sólo se puede dejar como dice la evidencia. */
  cerrado?: true;
  importa: string[];
  rechazadaAntes: { t: string | null; porque: string | null } | null;
  retirada: { razon: string | null } | null;
  respuesta: RespuestaDada | null;
}

/** Algo que está en la ficha de la empresa porque entró por la aplicación. */
export interface EntroALaFicha {
  id: string;
  ficha: ParaLaFicha;
  /** Quién lo confirmó; null si se agregó solo y nadie lo ha confirmado. */
  quien: string | null;
  t: string;
  quitada: { quien: string; t: string } | null;
  /** Alguien pidió quitarlo y el asistente todavía no lo revisa; `vez`, como en `RespuestaDada`. */
  porQuitar: { quien: string; t: string; razon: string; vez: string } | null;
}

/** Espera la respuesta de la persona. */
export const porContestar = ({ estado }: Pick<Tarjeta, 'estado'>): boolean =>
  estado === 'abierta' || estado === 'agregada';

/** Se pregunta por ese año, o por la empresa: la ficha es de todos. */
export const esDe = (
  { ejercicio, materialidadDe }: Pick<Tarjeta, 'ejercicio' | 'materialidadDe'>,
  ano: string | null | undefined,
): boolean => [ano, null].includes(ejercicio ?? materialidadDe ?? null);
