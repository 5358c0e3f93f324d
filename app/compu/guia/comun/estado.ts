// Lo que la página recibe de los primeros pasos y de los de cada papel.

export type EstadoDePaso = 'hecho' | 'saltado' | 'falta';

export interface Paso {
  id: string;
  titulo: string;
  texto: string;
  /** Null en el que trae lo suyo para hacerlo ahí mismo. */
  boton: string | null;
  estado: EstadoDePaso;
  /** El que sigue; a lo más uno. */
  actual: boolean;
  /** Por qué su botón todavía no sirve. */
  bloqueo?: string | null;
}

export type IdDePaso = 'linux' | 'cuenta' | 'despacho' | 'copia' | 'avisos' | 'prueba' | 'carpetas';

export interface PrimerPaso extends Paso {
  id: IdDePaso;
  /** El papel de prueba se está haciendo. */
  corriendo?: boolean;
  /** El papel de prueba no terminó, o la compu no dejó avisar. */
  error?: boolean;
}

export interface Cuenta<P extends Paso> {
  pasos: P[];
  actual: P['id'] | null;
  /** Los que ya no faltan: hechos o saltados. */
  hechos: number;
  total: number;
  completo: boolean;
}

export type Parte = 'socio' | 'encargado';
export type ModoDeLoTuyo = Parte | 'juntos';

export interface PasoTuyo extends Paso {
  /** De quién es: dice a dónde lleva su botón y dónde se anota. */
  de: Parte;
}

/** El renglón de arriba que lleva de regreso a los pasos. */
export interface AvisoDeGuia {
  texto: string;
  detalle: string;
}

export interface LoTuyoState extends Cuenta<PasoTuyo> {
  modo: ModoDeLoTuyo;
  /** Ve las de todo el despacho, no sólo las suyas. */
  todas: boolean;
  titulo: string;
  detalle: string;
  cerrado: boolean;
  aviso: AvisoDeGuia | null;
}

export type EstadoDePrueba =
  | 'pendiente'
  | 'en_fila'
  | 'elaborando'
  | 'por_calificar'
  | 'calificando'
  | 'listo'
  | 'revisado'
  | 'error';

export interface Prueba {
  estado: EstadoDePrueba;
  texto: string | null;
  /** La carpeta de la empresa de prueba; null si no hay. */
  trabajo: string | null;
  /** Todavía no arranca, y no es cosa de un momento. Si sólo le falta memoria, con su llave se arranca ya. */
  espera: { razon: string; llave: string | null } | null;
}

export interface EstadoDeGuia extends Cuenta<PrimerPaso> {
  /** Lo que se dice al acabar: su título y lo que sigue. */
  acabo: string;
  listo: string;
  /** Se ofrece en esta compu. */
  sale: boolean;
  /** Se dejó para después. */
  aviso: AvisoDeGuia | null;
  sinNia: boolean;
  sinNif: boolean;
  /** Es socio y en esta compu no lleva auditorías. */
  soloRevisa: boolean;
  prueba: Prueba;
  despacho: string | null;
  /** La cuenta de Claude conectada, en una frase. */
  cuenta: string | null;
  /** Claude Code todavía no dice si la tiene: en un momento se sabe. */
  tardaClaude?: boolean;
  tuyo: LoTuyoState | null;
}
