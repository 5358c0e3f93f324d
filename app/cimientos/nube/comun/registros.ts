// Lo que la nube del despacho contesta y lo que la aplicación sabe por ella.

/** La configuración de esta compu, ya leída y revisada; sin ella se trabaja sin nube. */
export interface CloudConfig {
  url: string;
  licencia: string;
  /** El número de esta compu, o null si no tiene. */
  compu: string | null;
  /** Los que tuvo antes de que la volvieran a invitar. */
  antes?: readonly string[];
}

/** Los datos de una respuesta: lo que traiga de más o de menos depende de la versión de la nube. */
export type Datos = Readonly<Record<string, unknown>>;

/** Cómo le fue a una petición. Sin respuesta, `codigo` es 0 y `error` dice por qué. */
export interface CloudReply {
  codigo: number;
  datos?: Datos | null;
  error?: string;
  /** Se acabó el plazo: la nube pudo haber recibido lo que se le mandó. */
  tardo?: true;
  /** Qué hora tiene la nube, en milisegundos. */
  hora?: number;
}

/** Lo que contesta cada llamada a la nube: los datos, una frase para la persona o una marca. */
export interface Lectura<T = Datos> {
  datos?: T;
  error?: string;
  /** Esta compu no está conectada a la nube de un despacho. */
  sinNube?: true;
  /** Esta persona no puede verlo. */
  noPuede?: true;
  /** Esta nube todavía no sabe de esto. */
  sinServicio?: true;
}

/** La cuenta del despacho, como la ve quien usa esta compu. */
export interface AccountAnswer extends Datos {
  estado: string;
  despacho?: string;
  titular?: boolean;
  nombre_titular?: string;
  persona?: string;
  persona_id?: string;
  rol?: string | null;
  rol_por_omision?: boolean;
  rol_asignado?: string | null;
  decide_a_distancia?: boolean;
  encargado_de?: readonly string[];
  administra?: boolean;
  invita?: boolean;
  politicas?: Datos;
  calidad_espera?: Datos;
  /** Las copias para el socio, y si esta cuenta las prende para todos y en cada auditoría. */
  copia_socio?: boolean;
  copia_cambia?: boolean;
  copia_auditorias?: boolean;
  copia_alguna_vez?: boolean;
  /** Las empresas cuya copia no sale de esta compu porque la apagó quien lo decide. */
  copias_apagadas?: readonly string[];
  ve_vistas?: boolean;
  ve_todas?: boolean;
  /** Su lugar en el plan de equipo de Claude, y quién lo dijo. */
  lugar?: { lugar?: string | null; no_se?: boolean; quien?: string };
  /** Las que entraron con su nombre después que ésta. */
  otras_compus?: readonly OtraCompu[];
  /** Las suyas a las que alguien más les quitó el acceso. */
  compus_quitadas?: readonly CompuQuitada[];
  relevos?: readonly RelevoDeLaNube[];
}

/** Alguien dejó de firmar, revisar o llevar una auditoría, y es esta persona o quien la toma. */
export interface RelevoDeLaNube {
  id: string;
  que: 'firma' | 'revisa' | 'encargado';
  /** El encargado lo es de todos sus años. */
  ejercicio: string | null;
  /** El nombre del cliente, cifrado. */
  auditoria: string | null;
  /** Es quien la deja; si no, quien la toma. */
  deja: boolean;
  antes: string | null;
  ahora: string | null;
  /** Quién lo cambió, si se sabe, y su razón, cifrada. */
  quien: string | null;
  razon: string | null;
  cuando: string;
}

export interface CompuQuitada {
  compu: string;
  cuando: string;
  quien?: string;
}

/** Otra compu con el nombre de la misma persona: cuándo entró, y quién la invitó si no fue ella. */
export interface OtraCompu {
  compu: string;
  entro: string;
  invito?: string;
}

/** El titular tiene el id «titular». */
export interface Socio {
  id: string;
  nombre: string;
}

export interface CuentaLeida extends Lectura<AccountAnswer> {
  /** La nube ya no acepta el acceso de esta compu. */
  noValida?: true;
  vuelve?: ComoVuelve;
  sinAcceso?: true;
  /** Con la nube sin contestar, quién era la persona la última vez que se supo. */
  yo?: WhoAmI;
  /** Qué hora tenía la nube al contestar, en milisegundos. */
  hora?: number;
}

export type Papel = 'socio' | 'encargado';

/** Quién es en su despacho la persona de esta compu. */
export interface WhoAmI {
  rol: Papel | null;
  /** Cuenta como socio porque nadie más lo es. */
  porOmision: boolean;
  sinNube: boolean;
  titular: boolean;
  nombre: string | null;
  personaId: string | null;
  // Lo que sigue falta cuando la nube no lo dice, que no es lo mismo que decir que no.
  asignado?: Papel | null;
  decide?: boolean;
  /** Las huellas de las auditorías que lleva. */
  encargadoDe?: string[];
  administra?: true;
  /** La copia del despacho está apagada: un socio no ve desde su compu las que llevan otras. */
  sinCopia?: true;
}

/** Cómo vuelve el titular, que nadie de su despacho puede invitar: desde su otra compu, o con soporte si no le queda ninguna. */
export type ComoVuelve = 'otra_compu' | 'soporte';

/** La hoja «Tu cuenta»: aquí está lo que siempre trae; otros temas le agregan lo suyo. */
export interface AccountView {
  resumen?: string;
  sinNube?: true;
  sinAcceso?: true;
  vuelve?: ComoVuelve;
  error?: string;
  /** Administra la cuenta del despacho. Una nube que no lo dice se lo deja a su titular. */
  administra?: boolean;
  /** Ve las copias de las auditorías del despacho. */
  veVistas?: boolean;
  calidadEspera?: Datos | null;
  [otra: string]: unknown;
}

/** Lo que se sabe de la conexión desde la última revisión. Los tiempos van en milisegundos. */
export interface ConnectivityState {
  sinInternet: boolean;
  /** Hay internet, pero la nube del despacho no contesta. */
  sinNube: boolean;
  /** Desde cuándo no hay internet. */
  desde: number | null;
  /** Cuántas revisiones seguidas van sin respuesta. */
  fallas: number;
  /** Cuándo volvió el internet, mientras sea reciente. */
  volvio: number | null;
  t: number;
}

/** El aviso de la barra de arriba y su hoja; null es que todo está bien. */
export type NetworkNotice =
  | { tipo: 'volvio'; texto: string; detalle: string }
  | {
      tipo: 'sin_internet' | 'sin_nube';
      texto: string;
      detalle: string;
      titulo: string;
      resumen: string;
      puedes: string[];
      espera: string[];
      ayuda: string[];
    };
