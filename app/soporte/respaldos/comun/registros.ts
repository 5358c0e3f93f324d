// Lo que contesta `respaldo.py` y lo que de eso se enseña.

export type Tono = 'verde' | 'amarillo' | 'rojo';

export interface BackupDrill {
  fecha: string;
  ok: boolean;
  /** No se pudo hacer: del respaldo no dice nada. */
  sin_probar?: boolean;
  razon?: string | null;
  texto?: string | null;
  problemas?: readonly string[];
  /** De cuándo es el respaldo que se regresó. */
  de?: string | null;
  archivos?: number;
  despues?: { cambiaron?: number; nuevos?: number };
}

export interface UltimoBueno {
  fecha: string;
  destino?: string;
  donde?: string;
  guardadas?: number;
  bytes?: number;
}

export interface BackupAuditState {
  trabajo?: string;
  empresa?: string;
  estado: string;
  razon?: string | null;
  texto?: string | null;
  /** Para el diagnóstico: nunca se enseña. */
  detalle?: string | null;
  ultimo?: UltimoBueno | null;
  simulacro?: BackupDrill | null;
}

export interface DestinoDelRespaldo {
  destino?: string | null;
  onedrive?: string | null;
  /** De las auditorías por las que se preguntó. */
  sin_donde?: readonly string[];
}

export interface RenglonDeRespaldo {
  empresa: string;
  estado: string;
  razon: string | null;
  tono: Tono;
  chip: string;
  texto: string;
}

export interface BloqueDePrueba {
  tono: Tono;
  titulo: string;
  chip?: string;
  texto: string;
}

export interface BackupView {
  tono: Tono | null;
  chip?: string;
  titulo: string;
  texto: string;
  /** Lo que se lee en la lista de Configuración. */
  detalle?: string;
  auditorias: RenglonDeRespaldo[];
  pideDestino?: boolean;
  /** Sin su llave no se puede hacer ninguno. */
  sinDespacho?: boolean;
  donde?: { nombre: string; ruta: string } | null;
  elegido?: boolean;
  simulacro?: BloqueDePrueba | null;
  puedeProbar?: boolean;
  diagnostico?: { falla: string; motivo: string; codigo: string | null } | null;
  respaldando?: boolean;
  error?: string;
}

/** Cómo quedó lo que se pidió. Que después no se pueda leer no es que no se haya hecho. */
export type ComoQuedo = BackupView | { error?: string };

/** Lo que se armó aparte y la aplicación pone en su lugar. */
export interface BackupDelivery {
  de: string;
  a: string;
  borrar?: readonly string[];
  leeme?: string;
}

export interface BackupRunResult {
  trabajo: string;
  ok: boolean;
  omitido?: boolean;
  nuevos?: number;
  razon?: string | null;
  detalle?: string | null;
  entrega?: BackupDelivery;
}
