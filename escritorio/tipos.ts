// Lo que la aplicación conoce del escritorio, en sus propias palabras. Quien quisiera otro
// escritorio debajo (otro navegador, otra envoltura) sólo tendría que cumplir esto.

/** Lo que dice la falla de lo que se le pidió a una ventana que ya no está. */
export const SE_FUE = 'El navegador ya no está.';

export interface Tamano {
  ancho: number;
  alto: number;
}

export interface Lugar extends Tamano {
  x: number;
  y: number;
}

export interface OpcionesVentana extends Tamano {
  titulo: string;
  /** Lo menos que mide; puede saberse con la ventana ya abierta. */
  minimo: Tamano | Promise<Tamano>;
  /** El color que se ve antes de que pinte la página. */
  fondo: string;
  /** Una dirección `data:` completa, o la de una página servida de `carpeta` (`index.html?so=mac`). */
  direccion: string;
  /** De dónde se sirven los archivos de la página. Sin ella, la ventana no puede pedir nada. */
  carpeta?: string;
  /** El guion que corre antes que la página; recibe `enviar` y define lo que ella ve. */
  guion?: string;
  zoom?: number;
  /**
   * La ventana a la que releva: la nueva carga por detrás y, al mostrarse, queda exactamente donde
   * estaba la otra, con su tamaño, y la otra se acaba sin contar como cerrada por la persona.
   */
  releva?: Ventana;
  /** Lo que se le encarga a la ventana antes de que su página empiece: aquí no se pierde nada. */
  alNacer?: (ventana: Ventana) => void;
}

/** Una tecla antes de que llegue a la página. */
export interface Tecla {
  key: string;
  ctrl: boolean;
  meta: boolean;
  alt: boolean;
  shift: boolean;
}

export interface Ventana {
  readonly destruida: boolean;
  readonly visible: boolean;
  /** Con lo que se pidió. */
  readonly opciones: Readonly<OpcionesVentana>;

  mostrar(): Promise<void>;
  ocultar(): Promise<void>;
  enfocar(): Promise<void>;
  restaurar(): Promise<void>;
  minimizada(): Promise<boolean>;
  lugar(): Promise<Lugar & { maximizada: boolean }>;
  /** La acaba sin preguntar y sin avisar que se quiere cerrar. */
  destruir(): void;
  recargar(): Promise<void>;
  ponerZoom(factor: number): Promise<void>;
  /** Llama la atención sobre la ventana (el marco que parpadea, el icono que brinca). */
  llamar(): void;

  /** Manda un aviso a la página; si la ventana ya no está, se pierde. */
  decir(canal: string, dato?: unknown): void;
  /** Contesta lo que la página pide por el puente. */
  atender(contestar: (canal: string, argumentos: unknown[]) => Promise<unknown>): void;
  /** Lo que la página manda sin esperar respuesta. */
  alMensaje(f: (canal: string, dato: unknown) => void): void;

  alPrimerCuadro(f: () => void): void;
  alCargar(f: () => void): void;
  alEnfocar(f: () => void): void;
  /**
   * Alguien quiere cerrarla: contestar false la deja abierta. `hayQuePreguntar` dice si `f` le preguntaría
   * algo a la persona; si no, se cierra sin que el navegador enseñe una caja suya.
   */
  alQuererCerrar(f: () => boolean | Promise<boolean>, hayQuePreguntar?: () => boolean): void;
  /** Vuelve a ver si al cerrarla habría que preguntar. */
  cuidarCierre(): void;
  alCerrarse(f: () => void): void;
  /** Las teclas que la aplicación toma antes que la página; contesta si se queda con ella. */
  atajos(lista: readonly Tecla[], f: (tecla: Tecla) => void): void;
  alErrorDeConsola(f: (mensaje: string, donde: string) => void): void;

  /** Corre una expresión en la página y contesta su valor. */
  evaluar<T>(expresion: string): Promise<T>;
  /** Una foto PNG de lo que se ve. */
  foto(zona?: Lugar): Promise<Uint8Array>;
  clic(
    x: number,
    y: number,
    opciones?: { boton?: 'left' | 'right'; veces?: number; sostiene?: number },
  ): Promise<void>;
  mover(x: number, y: number): Promise<void>;
  rueda(x: number, y: number, dy: number): Promise<void>;
  tecla(
    key: string,
    opciones?: { ctrl?: boolean; meta?: boolean; alt?: boolean; shift?: boolean },
  ): Promise<void>;
  escribir(texto: string): Promise<void>;
  /** Cambia su tamaño y, si se dice, su lugar. */
  ponerTamano(tamano: Tamano & Partial<Lugar>): Promise<void>;
}

export interface Caja {
  tipo: 'aviso' | 'informa' | 'error';
  mensaje: string;
  detalle?: string;
  botones: readonly string[];
  /** El botón que toma Enter; cerrar la caja equivale a `alCerrar`. */
  porOmision: number;
  alCerrar: number;
}

export interface PedirArchivos {
  titulo: string;
  boton?: string;
  inicio?: string;
  /** Extensiones sin punto; ninguna significa cualquiera. */
  tipos?: { nombre: string; extensiones: readonly string[] };
  varios?: boolean;
}

export interface PedirDonde {
  titulo: string;
  inicio?: string;
  /** El que se propone, con su extensión. */
  nombre: string;
  tipos?: PedirArchivos['tipos'];
}

export interface Portapapeles {
  escribir(que: { texto: string; html?: string }): Promise<void>;
  leerTexto(): Promise<string>;
  /** La imagen que haya, en PNG, o null. */
  leerImagen(): Promise<Uint8Array | null>;
}

export interface ComoFoto {
  /** Lo más que mide su lado mayor, en puntos; una más chica queda de su tamaño. */
  lado: number;
  /** Ese tope es de lo ancho, aunque sea más alta. */
  ancho?: boolean;
  tipo: 'image/png' | 'image/jpeg';
  /** De 0 a 1; sólo cuenta en JPEG. */
  calidad?: number;
}

/** La ventana se fue sola, y el escritorio la vuelve a abrir. */
export interface Caida {
  /** `killed` si la terminó el sistema; las demás son fallas suyas. */
  razon:
    | 'crashed'
    | 'oom'
    | 'launch-failed'
    | 'integrity-failure'
    | 'abnormal-exit'
    | 'clean-exit'
    | 'killed';
  salida: number | null;
}

/** La compu despertó, la persona volvió a usarla, o se apaga (o la persona sale de su cuenta). */
export type SucesoDelEquipo = 'despertar' | 'regreso' | 'apagado';

export interface Escritorio {
  /** La carpeta de datos de esta persona en esta compu. */
  readonly datos: string;
  readonly portapapeles: Portapapeles;

  abrirVentana(opciones: OpcionesVentana): Promise<Ventana>;
  /** Una caja que espera la respuesta; contesta el número del botón. */
  preguntar(caja: Caja): Promise<number>;
  /** Dice una frase cuando ya no puede haber ventana. */
  decirSinVentana(frase: string): void;
  elegirCarpeta(pedido: {
    titulo: string;
    boton?: string;
    inicio?: string;
  }): Promise<string | null>;
  elegirArchivos(pedido: PedirArchivos): Promise<string[]>;
  /** Dónde y con qué nombre se guarda un archivo nuevo; si ya hay otro, el sistema pregunta antes de contestarlo. */
  elegirDondeGuardar(pedido: PedirDonde): Promise<string | null>;
  /** La foto de ese archivo, achicada sin deformarla; null si no se puede leer. */
  achicarFoto(ruta: string, como: ComoFoto): Promise<Uint8Array | null>;
  /** Un aviso del sistema; contesta si se pudo mostrar. `alPicar` corre si la persona lo pica. */
  notificar(aviso: { titulo: string; texto: string; alPicar?: () => void }): Promise<boolean>;
  /** La pantalla sin la barra de tareas, o null si no se sabe. */
  areaDeTrabajo(): Promise<Lugar | null>;
  /** Cuántos segundos lleva la persona sin usar la compu. */
  segundosSinUso(): Promise<number>;
  /** Alguien usó la compu en el último minuto, o no se sabe que no. */
  hayAlguien(): boolean;
  /** Evita que la compu se duerma sola (la pantalla sí puede apagarse). */
  mantenerDespierta(si: boolean): void;
  /** Abre un archivo, una carpeta o una dirección con su propio programa; contesta si se pudo. */
  abrirConSuPrograma(que: string): Promise<boolean>;
  /** Abre la carpeta de ese archivo, con él escogido; contesta si se pudo. */
  mostrarEnSuCarpeta(ruta: string): Promise<boolean>;
  al(suceso: SucesoDelEquipo, f: () => void): void;
  alCaerse(f: (caida: Caida) => void): void;

  /** Vuelve a abrir la aplicación cuando este proceso acabe. */
  reabrirAlAcabar(): void;
  /** Cierra las ventanas y el navegador, escribiendo antes en disco lo que la página guardó. */
  cerrar(): Promise<void>;
}
