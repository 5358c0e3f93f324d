// Lo que se decide desde la copia de una auditoría que lleva otra compu: qué se manda, cómo va y qué rastro deja.
import type { Objetos, RemoteDecisionType } from '../../../cimientos/panel/comun/a_distancia.ts';
import type { Pastilla } from '../../../cimientos/panel/comun/estados.ts';

export type { Objetos, RemoteDecisionType } from '../../../cimientos/panel/comun/a_distancia.ts';

/** La copia que la persona tuvo a la vista: de qué auditoría, de qué año y de qué compu. */
export interface CualCopia {
  empresa: string;
  ejercicio: string;
  compu: string;
}

/** Lo que la página manda a decidir. `copia` se toma al picar, antes de preguntar o esperar nada. */
interface Lleva {
  copia: CualCopia;
  /** La compu que lo tiene, si la página la sabe: en una copia junta puede ser otra. */
  compu?: string;
  /** En palabras; sólo lo usan las fotos. */
  titulo?: string;
  razon?: string;
  nota?: string;
  texto?: string;
  eleccion?: string;
  /** El número del papel en el índice de la copia: con él se sabe qué versión se abrió y cuánto. */
  papelId?: string;
  /** Ya contestó que sí revisó sus cifras. */
  confirmado?: boolean;
  /** No abrió ninguna de sus fuentes desde la hoja. */
  sinFuentes?: boolean;
  /** Lo abrió aquí. Cuánto lo tuvo casi nunca se sabe: de una copia de sólo lectura no queda marca, y una nota no se mide. */
  abierta?: boolean;
  /**
   * Lo que dijo la pantalla: de un papel, su corrida y, al aprobarlo, los pendientes que se leyeron; de un
   * pendiente o una pregunta, lo recomendado y la huella de lo que se lee; de lo que decide quien firma, la huella de lo
   * que leyó.
   */
  vio?: {
    corrida?: string | null;
    /** La huella de la nota que se leyó; la de un papel la dice la copia que se pidió. */
    entrega?: string | null;
    recomendacion?: string | null;
    leido?: string;
    huella?: string | null;
    pendientes?: readonly string[];
    /** De cuándo era el periodo o la materialidad que se leyó. */
    fecha?: string | null;
  };
  /** La plática que llegó a esto. */
  platica?: string;
  /** Se deja para confirmarla desde el celular. */
  borrador?: boolean;
  /** En las fotos, los segundos que su copia estuvo abierta. */
  segundosFoto?: number;
}

export type PedidoDeDecidir<T extends RemoteDecisionType = RemoteDecisionType> = {
  [K in T]: { tipo: K; objeto: Objetos[K] } & Lleva;
}[T];

/** La pregunta de una revisión muy corta: todavía no se manda nada. */
export interface PorConfirmar {
  confirmar: true;
  texto: string;
  boton: string;
}

export type Decidido =
  | PorConfirmar
  | {
      ok: true;
      id: string;
      decidida: string;
      /** La nube no contestó: sale sola cuando vuelva. */
      sin_red?: boolean;
      /** Quién lleva la copia a la que va, en palabras, y si está prendida. */
      quien: string;
      en_linea: boolean;
    }
  /** `otra_version`: lo que se decidía cambió desde que se vio. */
  | { error: string; otra_version?: boolean };

export type EstadoDeDecision =
  | 'por_mandar'
  | 'por_confirmar'
  | 'por_aplicar'
  /** La retiró, y la nube todavía no lo confirma. */
  | 'por_retirar'
  | 'aplicada'
  | 'no_aplicada'
  | 'vencida'
  | 'retirada'
  | 'cancelada'
  | 'no_salio';

/** Una decisión, como la guarda el programa que las manda. Las horas van en ISO. */
export interface Decision {
  id: string;
  /** De otra versión puede llegar uno que ésta no conoce. */
  tipo: RemoteDecisionType;
  objeto: Readonly<Record<string, unknown>>;
  titulo?: string | null;
  auditoria?: string | null;
  ejercicio?: string | null;
  empresa: string;
  compu: string;
  decidida: string;
  /** Cuándo la decidió: ya mandada, `decidida` es cuándo lo supo la nube. Vacía si es lo mismo. */
  hora?: string;
  estado: EstadoDeDecision;
  en_linea?: boolean;
  /** Quién la lleva: «la compu de …». */
  quien?: string | null;
  vence?: string | null;
  /** Lo que dijo la compu que la lleva. */
  resultado?: {
    estado?: string;
    /** Lo que se vio al decidir ya era otra cosa. */
    clase?: string | null;
    por_que?: string | null;
    texto?: string | null;
  } | null;
  retirada?: { fecha?: string | null; razon?: string | null } | null;
  /** La quiso retirar cuando ya se estaba aplicando. */
  no_se_retiro?: boolean;
  razon_estado?: string | null;
  /** A la compu que la lleva se le quitó el acceso. */
  sin_acceso?: boolean;
  /** Venció sin que la nube llegara a saber de ella. */
  sin_salir?: boolean;
  error?: string | null;
  eleccion?: string | null;
  /** Lo que la persona escribió con ella. */
  nota?: string;
  texto?: string;
  razon?: string;
}

/** Lo que contesta `distancia.py mias`. */
export interface DecisionList {
  decisiones: readonly Decision[];
  sin_red?: boolean;
  error?: string | null;
}

export type Tono = 'warn' | 'ok' | 'rojo' | '';

/** Cómo va una decisión, en palabras, y qué se le ofrece a quien la tomó. */
export interface DecisionStateText {
  tono: Tono;
  chip: string;
  detalle: string;
  retirar?: true;
  verOtraVez?: true;
  confirmar?: true;
}

/** Un renglón de «Lo que decidiste a distancia». */
export interface DecisionRow
  extends Pick<Decision, 'id' | 'tipo' | 'objeto' | 'empresa' | 'compu' | 'estado' | 'decidida'> {
  titulo: string;
  /** La empresa y su año. */
  auditoria: string;
  ejercicio: string;
  cuando: string;
  tono: Tono;
  chip: string;
  detalle: string;
  retirar: boolean;
  verOtraVez: boolean;
  confirmar: boolean;
  /** No es una falla, aunque no se haya aplicado. */
  sinFalla: boolean;
  /** Lo que escribió con algo que no quedó: aquí no se pierde. */
  escribio?: string;
}

export interface DecisionListView {
  /** Primero lo que espera; dentro de cada parte, lo más nuevo. */
  filas: readonly DecisionRow[];
  pastillas: readonly Pastilla[];
  sinRed: boolean;
  error: string | null;
  resumen: string;
}

/** Un renglón de `_control/decisiones_remotas.jsonl`, en la compu que lleva la auditoría. */
export interface DelRastro {
  id: string;
  tipo: RemoteDecisionType;
  objeto?: Readonly<Record<string, unknown>>;
  /** Uno de una versión de antes no lo dice. */
  ejercicio?: string;
  quien?: { nombre?: string | null; papel?: 'socio' | 'encargado' } | null;
  resultado?: 'aplicada' | 'no_aplicada';
  clase?: string | null;
  por_que?: string | null;
  razon?: string | null;
  /** De lo que revisa quien cuida su calidad: qué punto. */
  titulo?: string | null;
  /** Lo que escribió al revisarlo; de una pregunta, lo que contestó, en palabras. */
  texto?: string | null;
  aplicada?: string | null;
  fecha?: string | null;
  recibida?: string | null;
}

/** Lo que se decidió a distancia en una auditoría de esta compu, como se lee en su panel. */
export interface RemoteTrailRow {
  id: string;
  texto: string;
  cuando: string;
  tono: Tono;
  papel: 'socio' | 'encargado';
  chip: string;
  detalle: string | null;
}
