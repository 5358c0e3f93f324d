// Lo escribe «npm run forma» de plugin/papeles/revision/aprobacion.py: se cambia allá.

/** Lo que decide quien aprueba un papel, con lo que tuvo a la vista. */
export interface Aprobacion {
  rubro: string;
  nombre: string;
  quien: string;
  nota?: string;
  /** La que tuvo a la vista: si ya hay otra, no aprobó ésa. */
  corrida?: string | null;
  /** La huella de cada archivo entregado, como estaba al abrir la hoja. */
  vio?: Readonly<Record<string, string>> | null;
  /** Los pendientes que leyó: con otro abierto no se aprueba. */
  vistos?: readonly string[] | null;
  sin_abrir?: boolean;
  /** Pudo abrir sus fuentes, y no abrió ninguna: se le pregunta antes. */
  sin_fuentes?: boolean;
  /** Ya contestó que sí revisó sus cifras. */
  confirmado?: boolean;
  /** Lo corrigió quien lo aprueba, y su nota dice por qué lo aprueba. */
  de_todos_modos?: boolean;
}

/** Algo que el asistente debe saber, y cómo se lee en el chat. */
export interface ParaElAsistente {
  mensaje?: string;
  visible?: string;
}

export interface Aprobada extends ParaElAsistente {
  ok: true;
  /** Lleva dos firmas, y la suya es la primera. */
  falta_el_socio?: true;
}

/** Lo que se le pregunta antes de aprobarlo: todavía no se anotó nada. */
export interface PorConfirmar {
  confirmar: true;
  texto: string;
  boton: string;
}

export interface SinAprobar extends ParaElAsistente {
  error: string;
  /** Cómo se llama esa negativa, si es de las que la hoja dice a su modo. */
  por?: string;
  /** El número del cambio hecho fuera de Varemo. */
  cambio?: string;
  /** Quien lo corrigió, que es quien pide aprobarlo. */
  corrigio?: string;
  /** Ya hay otra versión del papel. */
  otraVersion?: true;
}

export type Respuesta = Aprobada | PorConfirmar | SinAprobar;
