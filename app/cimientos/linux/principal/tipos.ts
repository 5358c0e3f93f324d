// Lo que el resto de la aplicación conoce de Linux dentro de Windows.
import type { ChildProcess, StdioOptions } from 'node:child_process';

/** La cuenta personal de Linux; `casa` es su ruta allá adentro. */
export interface CuentaLinux {
  casa: string;
  usuario: string;
  uid: number;
}

export interface OpcionesOrden {
  cwd?: string | undefined;
  entorno?: NodeJS.ProcessEnv | undefined;
}

export interface Corto {
  /** El código de salida; -1 si no arrancó, si falló o si se le acabó el tiempo. */
  codigo: number;
  salida: string;
  /** Se le acabó el tiempo. */
  tarde?: boolean;
}

/** Cómo se nombra una misma ruta desde Windows y desde Linux. */
export interface Traduccion {
  aLinux<T>(ruta: T): T;
  aWindows<T>(ruta: T): T;
  /** Copia el valor con sus rutas de Windows, a cualquier hondura, en su forma de Linux. */
  deWindows<T>(valor: T): T;
  /** Copia el valor con sus rutas de disco (`/mnt/c/…`) en su forma de Windows. */
  deLinux<T>(valor: T): T;
  salidaAWindows(salida: string): string;
  argumento(argumento: string): string;
}

export interface Linux extends Traduccion {
  /** Los programas de Varemo corren dentro de Linux: en Windows, salvo `VAREMO_WSL=no`. */
  activo(): boolean;
  readonly DISTRO: string;
  /** Dónde está wsl.exe. */
  exe(): string;

  /** Los tres fallan con una frase para la persona mientras no se conozca la cuenta. */
  cuenta(): CuentaLinux;
  casa(): string;
  rutaLinux(casa?: string): string;

  orden(
    programa: string,
    args?: readonly string[],
    opciones?: OpcionesOrden,
  ): [programa: string, args: string[], opciones: { entorno: NodeJS.ProcessEnv }];
  correr(
    programa: string,
    args?: readonly string[],
    opciones?: OpcionesOrden & { stdio?: StdioOptions },
  ): ChildProcess;
  correrCorto(programa: string, args: readonly string[], limite?: number): Promise<Corto>;

  /** Pregunta si Linux está listo; nunca falla ni hace dos revisiones a la vez. */
  revisar(ahora?: number): Promise<boolean>;
  /** Le pregunta otra vez, aunque ya estuviera listo, y espera a que conteste: se pudo trabar o apagar. Nunca falla. */
  comprobar(): Promise<boolean>;
  /** Lo último que se supo, sin esperar. */
  listo(ahora?: number): boolean;
  /** La revisión que está corriendo, si hay. */
  enCurso(): Promise<boolean> | null;
  olvidar(): void;

  /**
   * Antes de correr algo con esas rutas: espera a que Linux alcance los discos que se conectaron después de
   * que arrancó. Nunca falla.
   */
  alcanzar(rutas: readonly (string | undefined)[], ahora?: number): Promise<unknown>;

  /** Deja un archivo o una carpeta de Linux que sólo su cuenta puede leer. */
  escribirPrivado(ruta: string, texto: string): Promise<void>;
  carpetaPrivada(ruta: string): Promise<string>;

  mantenerDespierto(): ChildProcess;
  soltar(): void;
  /** Deja a quien cuida los papeles que siguen corriendo; al salir, espera a que arranque. */
  mantenerCorridas(alSalir?: boolean): Promise<void>;
  /** Los procesos vivos de Linux, o null mientras no se sepa. */
  pidsVivos(ahora?: number): ReadonlySet<number> | null;
}
