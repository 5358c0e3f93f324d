// Lo que se halla al revisar si esta compu puede con el trabajo.

export type ClaveDeFalta =
  | 'archivos'
  | 'paquetes'
  | 'python'
  | 'certificados'
  | 'aplicaciones'
  | 'sistema'
  | 'procesador'
  | 'virtualizacion'
  | 'memoria'
  | 'espacio'
  | 'antivirus'
  | 'pausa';

export interface ComputerFault {
  clave: ClaveDeFalta;
  titulo: string;
  texto: string;
  haz: readonly string[];
  /** Al arreglarla y revisar otra vez, se puede ir. */
  revisar: boolean;
  /** No deja seguir. */
  bloquea: boolean;
  /** No le falta nada a la compu: sólo se avisa. */
  aviso: boolean;
  boton?: { texto: string; liga: string };
  accion?: { texto: string; pregunta: string; detalle: string; boton: string };
  /** Entre los archivos que faltan hay uno con el que se prepara Linux. */
  paraLinux?: boolean;
  faltan?: readonly string[];
  paquetes?: readonly string[];
}

export interface Virtualizacion {
  estado: 'si' | 'no' | 'no-se';
  razon: string;
  marca: string | null;
  liga: string | null;
  nota?: string;
  mensaje: string;
}

export type PythonProbe =
  | {
      version: string;
      certificados: 'sistema' | 'python' | 'certifi' | null;
      paquetes?: Readonly<Record<string, string>>;
      adentro: boolean;
      ruta: string;
    }
  /** `tarde`: no alcanzó a contestar, y no se sabe si sirve. */
  | { error: string; tarde?: boolean; adentro: boolean; ruta: string };

export interface ComputerCheck {
  faltas: readonly ComputerFault[];
  datos: {
    memoriaGB: number;
    libreGB: number | null;
    necesitaGB: number;
    sistema: string;
  };
  virtualizacion: Virtualizacion | null;
  /** Las claves de lo que falta: con la misma firma, la persona ya decidió. */
  firma: string;
  bloquea: boolean;
  antivirus: readonly string[] | null;
  /** El que revisa las conexiones cifradas. */
  antivirusRevisa: string | null;
  /** Lo que esta vez no se pudo revisar: que no esté entre las faltas no quiere decir que esté bien. */
  sinSaber: readonly ClaveDeFalta[];
  /** La persona ya escogió seguir con esto mismo. */
  avisado: boolean;
  linux: { activo: boolean; listo: boolean; wsl: boolean | null };
  python?: PythonProbe | null;
}
