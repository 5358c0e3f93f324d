// Lo que llevó cada auditoría contra lo que se cobró: como lo da la nube y como se lee. Lo que nadie anotó falta;
// nunca es cero.
import type { COMPLEJIDADES, TAMANOS } from '../../../cimientos/nube/comun/palabras.ts';
import type { Pill } from '../../../cimientos/piezas/comun/pastilla.ts';

/** Una cifra y de dónde sale. */
export interface Anotado {
  valor: number;
  fuente: string;
}

export type Tamano = keyof typeof TAMANOS;
export type Complejidad = (typeof COMPLEJIDADES)[number];
export type EstadoDelCobro = 'pagado' | 'pendiente';

/** Lo que le cuesta al despacho una hora de su equipo, y cada lugar de Claude al mes. */
export interface CostoDelDespacho {
  costo_hora?: Anotado | null;
  claude_mes?: Anotado | null;
}

/** Una auditoría en un ejercicio. */
export interface AuditoriaCobrada {
  /** La huella de su empresa. */
  empresa: string;
  ejercicio: string;
  /** Cifrado por la compu que la lleva. */
  nombre?: string | null;
  horas_revision: number;
  horas_agente: number;
  /** Cuántas compus la midieron. */
  compus: number;
  /** Las que Varemo no mide. */
  otras_horas?: Anotado | null;
  honorarios?: Anotado | null;
  por_hora?: number | null;
  /** Contra el promedio del despacho: -0.06 es 6 % abajo. */
  diferencia?: number | null;
  /** Del límite de Claude de la compu que hizo sus papeles. */
  semanas?: number | null;
  costo?: {
    gente: number;
    claude: number;
    total: number;
    con_claude: boolean;
    falta_otras: boolean;
  } | null;
  margen?: number | null;
  presupuesto_horas?: Anotado | null;
  /** Contra lo presupuestado: 0.15 es 15 % más. */
  desvio_horas?: number | null;
  tamano?: Tamano | null;
  complejidad?: Complejidad | null;
  cobro?: { estado: EstadoDelCobro } | null;
  avisos?: readonly string[];
  /** Lo que se propone para la siguiente, por las parecidas. */
  cotizador?: {
    anio: number;
    parecidas: number;
    /** Si no, son de un tamaño al lado. */
    mismo_tamano: boolean;
    horas: number;
    por_hora: number;
    monto?: number | null;
    costo?: { total: number } | null;
    debajo_del_costo?: boolean;
  } | null;
  /** Sin parecidas: las mismas horas, al promedio del despacho. */
  cotizar?: { anio: number; monto: number } | null;
}

export interface FirmFees {
  despacho?: CostoDelDespacho & {
    promedio_por_hora?: number | null;
    /** Cuántas tienen todo anotado y hacen ese promedio. */
    auditorias_con_todo?: number;
  };
  auditorias: readonly AuditoriaCobrada[];
}

export interface AvisoDeHonorarios {
  clave: string;
  titulo: string;
  tono: string;
  texto: string;
}

export interface FeesRow {
  empresa: string;
  ejercicio: string;
  titulo: string;
  /** De dónde sale cada cifra. */
  renglones: readonly string[];
  porHora?: string;
  chips: readonly Pill[];
  cifras: readonly Pill[];
  /** Lo que se cobró, o que falta anotarlo: con sus cifras en pastillas, es lo primero que se lee. */
  cobrado?: string;
  avisos: readonly AvisoDeHonorarios[];
  cotiza: string | null;
  /** Lo que esa frase propone cobrar, como ella lo escribe. */
  propone?: string;
  anotado: {
    tamano: Tamano | null;
    complejidad: Complejidad | null;
    cobro: EstadoDelCobro | null;
  };
}

export interface Opcion<V> {
  valor: V;
  texto: string;
}

export interface FeesView {
  /** Esta persona lo ve. */
  puede: boolean;
  nota: string;
  filas: readonly FeesRow[];
  pie?: string;
  costo?: { costoHora: Anotado | null; claudeMes: Anotado | null; texto: string };
  como?: readonly string[];
  opciones: {
    tamanos: readonly Opcion<Tamano>[];
    complejidades: readonly Opcion<Complejidad>[];
  };
}

/** Lo que se anota de una auditoría; las cifras van como se escribieron. Sólo cambia lo que se dice. */
export interface LoCobrado {
  /** La huella de su empresa, como la conoce la nube: se anota también de las que lleva otra compu. */
  empresa: string;
  ejercicio: string;
  monto?: string | null;
  fuente?: string;
  otrasHoras?: string | null;
  fuenteHoras?: string;
  presupuesto?: string | null;
  fuentePresupuesto?: string;
  tamano?: Tamano | null;
  complejidad?: Complejidad | null;
  cobro?: EstadoDelCobro | null;
}

export interface LoQueCuesta {
  costoHora?: string | null;
  fuenteCosto?: string;
  claudeMes?: string | null;
  fuenteClaude?: string;
}
