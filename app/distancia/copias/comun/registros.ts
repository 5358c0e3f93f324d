// Las copias de las auditorías del despacho: lo que se baja de la nube y la tabla que sale de ahí.
import type { Pastilla } from '../../../cimientos/panel/comun/estados.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';

/** Por qué ve esa auditoría quien la mira; `todas`, sólo porque las ve todas. */
export type PorQueLaVe =
  | 'encargado'
  | 'firma'
  | 'revision'
  | 'lleva'
  | 'reparto'
  | 'equipo'
  | 'inspeccion'
  | 'papel'
  | 'sin_socio'
  | 'antes'
  | 'todas';

/** Cuántos papeles hay de cada cosa. Una cuenta que falta no se sabe, que no es lo mismo que cero. */
export interface AvanceDeCopia {
  papeles?: number;
  terminados?: number;
  en_curso?: number;
  por_calificar?: number;
  en_fila?: number;
  /** Sus instrucciones, o información. */
  esperan?: number;
  por_corregir?: number;
  aprobados?: number;
  por_aprobar?: number;
  por_hacer?: number;
  /** Lo que llevan las demás compus de la auditoría, por el principio de la huella de cada una. */
  en_otras?: Readonly<Record<string, AvanceDeCopia>>;
  /** Las que ya no la llevan: lo que queda de ellas ya va en esta copia. */
  ya_cuenta?: readonly string[];
}

export interface TeEsperaDeCopia {
  riesgo_informe?: number;
  para_decidir?: number;
  /** De `para_decidir`, lo que es de toda la auditoría: el periodo y la materialidad. */
  para_decidir_de_todas?: number;
  autorizar?: number;
  prueba?: number;
  contestar?: number;
  /** Las que no se contestan desde su copia y sí en su chat, como la materialidad. */
  contestar_ahi?: number;
  /** De ésas, las que también se contestan en otra compu que lleva la auditoría, en “De tu equipo”. */
  contestar_en_equipo?: number;
  no_termino?: number;
  se_pauso?: number;
  avisos?: number;
  /** Pendientes que contesta el encargado. */
  pendientes?: number;
  /** Los que contesta sólo quien la firma. */
  del_socio?: number;
  /** De ésos, los que traen qué hacer: están en `para_decidir`, y a otro socio no le esperan. */
  asi_del_socio?: number;
  /** Los que no: no están en `para_decidir`. */
  por_platicar?: number;
  /** De los del encargado, los de una plantilla corregida: sólo le esperan a quien usa esa compu. */
  de_plantilla?: number;
  por_instruir?: number;
  les_falta?: number;
  /** `situacion`, mientras detiene la fecha del informe; el revisor, hasta que se fecha. */
  calidad?: { situacion?: 'en_revision' | 'por_decidir'; revisor?: string };
}

export interface FechaDeCopia {
  titulo: string;
  fecha: string;
  /** `en_curso`: un periodo que ya empezó. */
  estado?: string;
}

/** Uno que esa compu ya empezó, o que espera la visita final. */
export interface PapelEmpezado {
  rubro: string;
  nombre: string;
  desde?: string;
  /** Espera la visita final y nadie lo ha tocado ahí: otra compu pudo adelantarlo. */
  sin_empezar?: boolean;
  /** En cuáles cuentas del resumen está. */
  en: readonly string[];
  /** Las decisiones con que se le pidió un cambio que todavía no lleva, si nadie lo ha firmado. */
  cambios?: readonly string[];
}

/** Lo que viaja con cada copia para contarla sin abrirla. */
export interface CopySummary {
  empresa?: string;
  ejercicio?: string;
  avance?: AvanceDeCopia;
  empezados?: readonly PapelEmpezado[];
  /** Los papeles que ya no están en el alcance. */
  salieron?: readonly Pick<PapelEmpezado, 'rubro' | 'nombre'>[];
  te_espera?: TeEsperaDeCopia;
  /** De lo que se decide una vez para toda la auditoría, desde cuándo falta, o cuándo se decidió. */
  de_todas?: Partial<Record<'periodo' | 'materialidad', { falta?: string; decidida?: string }>>;
  /** Los papeles comparados con los del equipo: `iguales`, `diferencias`, `esperan_equipo`… */
  equipo?: Record<string, number>;
  /** Lo que sigue, primero. */
  fechas?: FechaDeCopia[];
  legajo?: string;
  /** Al legajo cerrado se le está haciendo un cambio. */
  cambio_abierto?: boolean;
  [otra: string]: unknown;
}

/** La copia de una auditoría y un ejercicio, como la dejó una compu, y lo que la nube sabe de esa compu. */
export interface CopyEntry {
  /** Huellas: con el ejercicio, la llave de la auditoría. */
  empresa: string;
  ejercicio: string;
  compu: string;
  compu_nombre?: string;
  persona?: string;
  nombre?: string;
  /** Cuándo se publicó, con el reloj de la nube. */
  hora?: string;
  en_linea?: boolean;
  /** El último aviso de esa compu, con el reloj de la nube. */
  visto?: string;
  version_app?: string;
  porque?: PorQueLaVe;
  /** Todavía no dice quién la firma. */
  sin_socio?: boolean;
  /** El día en que la nube borra esta copia. */
  se_borra?: string;
  cerrado?: boolean;
  /** El día en que a esa compu se le quitó el acceso. */
  quitada?: string;
  /** Es de otro equipo, que lleva el mismo cliente y el mismo año en otra carpeta. */
  aparte?: string;
  /** No se pudo leer. */
  error?: string;
  /** Dónde quedó, ya descifrada. */
  carpeta?: string;
  resumen?: CopySummary;
}

/** Una auditoría que una compu nombra y que todavía no tiene copia en la nube. */
export interface SinCopia {
  empresa: string;
  ejercicio?: string;
  nombre?: string;
  persona?: string;
  compu_nombre?: string;
  version_app?: string;
}

/** Lo que contesta `vista.py bajar`. */
export interface CopyListing {
  /** La copia para el socio está prendida en el despacho. */
  copia?: boolean;
  vistas?: CopyEntry[];
  sin_copia?: SinCopia[];
  /** `false`: la persona ve sólo las suyas. */
  todas?: boolean;
  /** La nube no contestó: lo que trae es lo que se bajó antes. */
  sin_red?: boolean;
  /** Es lo que ya estaba en esta compu: lo de hoy todavía viene. */
  viene?: boolean;
  error?: string;
  /** Python no reconoce el certificado de la nube. */
  certificados?: boolean;
  sin_acceso?: boolean;
  no_puede?: boolean;
  sin_servicio?: boolean;
  /** Qué hora era en la nube. */
  ahora?: string;
  /** Lo que se borró de esta compu porque la persona ya no lo puede ver. */
  borradas?: { empresa: string; compu: string; cuando: string }[];
  /** Windows sin Linux: lo agrega la aplicación, nunca el programa. */
  sinLinux?: boolean;
}

/** Las copias de una misma auditoría, la más nueva primero. */
export interface CopyGroup {
  clave: string;
  empresa: string;
  ejercicio: string;
  compus: CopyEntry[];
}

export interface CompuDeLaFila {
  compu: string;
  quien: string;
  estaCompu: boolean;
  /** Se le quitó el acceso: en su copia ya no se decide nada. */
  quitada?: boolean;
  /** De los que espera su auditoría, los de esta compu: se deciden en su copia. */
  porAutorizar: number;
}

/** Un renglón de la tabla: una auditoría y un ejercicio, la lleven cuantas compus la lleven. */
export interface CopiesTableRow {
  clave: string;
  empresa: string;
  ejercicio: string;
  titulo: string;
  /** Su carpeta, si vive en esta compu: se abre ella, no su copia. */
  trabajo: Trabajo | null;
  lleva: string;
  alDia: string;
  /** null: no se sabe, porque la nube no contesta. */
  enLinea: boolean | null;
  avance: Pastilla[];
  espera: Pastilla[];
  /** Las dos anteriores, en el orden que le sirve a quien mira. */
  chips: Pastilla[];
  proxima: string | null;
  proximaVencida: boolean;
  equipo: Pastilla[];
  porAprobar: number;
  porAutorizar: number;
  seBorra: string | null;
  quitada: string | null;
  error: string | null;
  legajo: string | null;
  /** Su legajo está cerrado: va con las archivadas. Con un cambio abierto no: lo que se cambió espera a quien lo aprueba. */
  cerrado: boolean;
  porQue: string | null;
  porqueClave: PorQueLaVe | null;
  faltaFirma: string | null;
  compus: CompuDeLaFila[];
}

export interface NoCopyRow {
  titulo: string;
  lleva: string;
  nota: string;
}

export type EstadoDeLaTabla = 'ok' | 'error' | 'no_puede' | 'sin_servicio' | 'sin_nube' | 'apagada';

/** Lo que pinta «Del despacho». */
export interface CopiesTable {
  estado: EstadoDeLaTabla;
  nota: string | null;
  filas: CopiesTableRow[];
  sin: NoCopyRow[];
  sinRed?: boolean;
  titulo?: string;
  /** Lo que se lee en lugar de una lista vacía. */
  vacia?: string;
  resumen?: string;
  /** Apagada: la persona la puede prender. */
  prende?: boolean;
  /** Falló: se ofrece mandar el diagnóstico, o preparar Linux. */
  diagnostico?: true;
  preparar?: true;
}

/** Lo que se sabe de quien mira la tabla y de su compu. */
export interface QuienMiraLaTabla {
  /** Puede prender la copia del despacho. */
  prende?: boolean;
  /** Decide a distancia como socio. */
  decide?: boolean;
  yo?: string | null;
  rol?: string | null;
  /** Hace papeles, y no los aprueba. */
  auxiliar?: boolean;
  /** Cuántas preguntas de las otras compus de ésa le pasaron. */
  lePasaron?: (trabajo: Trabajo | null) => number;
  /** Se sabe también sin la copia de las demás. */
  laLlevanVarios?: (trabajo: Trabajo) => boolean;
  /** El titular, si es socio, decide en todas. Falta mientras no se sabe quién mira. */
  titular?: boolean;
  /** `false`: las copias de una auditoría no se juntan. */
  juntar?: boolean;
  /** El nombre de cada empresa, por su huella. */
  nombres?: Readonly<Record<string, string>>;
  /** Lo último que dijo la nube es que la copia está apagada. */
  copiaApagada?: boolean;
  /** Cuándo se bajó la lista, con el reloj de esta compu: sólo al ponerla al día. */
  traida?: number;
  /** Las carpetas de las auditorías de esta compu, por «huella:ejercicio». */
  mias?: Readonly<Record<string, Trabajo>>;
  /** De ésas, las que aquí ya tienen su legajo cerrado: su copia puede no decirlo todavía. */
  cerradas?: ReadonlySet<string>;
  compu?: string | null;
}

/** Un papel que se le pidió a la compu que lo tiene. */
export interface PaperRequest {
  id: string;
  empresa: string;
  compu: string;
  /** Cuál, en el índice de la copia. */
  papel: string;
  archivo: string;
  /** De cuál es, con su año: el mismo papel lo hay en todas. Falta en los que pidió una versión de antes. */
  auditoria?: string;
  /** Quién lo tiene, en palabras. */
  quien: string;
  estado: 'pedido' | 'listo' | 'no_esta';
  en_linea?: boolean;
  t?: number;
  /** Dónde quedó al llegar, cuándo llegó y de qué versión es. */
  ruta?: string;
  llego?: number;
  huella?: string | null;
  razon?: string;
  error?: string;
  vencido?: boolean;
}

/** Como lo ve la página: en qué va, en palabras, y si ya se puede volver a pedir. */
export interface PaperRequestView extends PaperRequest {
  texto: string;
  vencido: boolean;
}
