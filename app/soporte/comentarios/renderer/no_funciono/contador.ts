// Cuenta los clics seguidos en un mismo control mientras nada cambia. No sabe de la página: quien lo usa le
// dice cuándo cambió algo, y sólo mientras hay una serie.

export const VECES = 3;
/** Del primer clic de la serie al último que cuenta. */
export const VENTANA = 6000;
/** Lo que la página tiene para responder después del último. */
export const ESPERA = 1200;

export interface Opciones<C> {
  /** Le picaron varias veces y nada cambió. */
  preguntar(control: C): void;
  /** Lo que tienen los campos: al borrar uno cambia él, y no la página. */
  firma?(): string;
  alArmar?(): void;
  alDesarmar?(): void;
  ahora?(): number;
  programar?(f: () => void, ms: number): unknown;
  cancelar?(reloj: unknown): void;
}

export interface Contador<C> {
  clic(control: C): void;
  /** Algo cambió: la serie ya no cuenta. */
  cambio(): void;
  olvidar(): void;
  readonly de: C | null;
  readonly cuenta: number;
}

export function crear<C>({
  preguntar,
  firma = () => '',
  alArmar = () => {},
  alDesarmar = () => {},
  ahora = Date.now,
  programar = setTimeout,
  cancelar = reloj => clearTimeout(reloj as ReturnType<typeof setTimeout>),
}: Opciones<C>): Contador<C> {
  let de: C | null = null;
  let cuenta = 0;
  let desde = 0;
  let inicial = '';
  let reloj: unknown = null;

  function olvidar() {
    if (reloj !== null) cancelar(reloj);
    reloj = null;
    cuenta = 0;
    if (de === null) return;
    de = null;
    alDesarmar();
  }

  function empezar(control: C, t: number) {
    olvidar();
    de = control;
    desde = t;
    inicial = firma();
    alArmar();
  }

  function alAcabarLaEspera() {
    const control = de!;
    const igual = firma() === inicial;
    olvidar();
    if (igual) preguntar(control);
  }

  return {
    clic(control) {
      const t = ahora();
      if (control !== de || t - desde > VENTANA) empezar(control, t);
      cuenta++;
      if (cuenta >= VECES) reloj ??= programar(alAcabarLaEspera, ESPERA);
    },
    cambio: olvidar,
    olvidar,
    get de() {
      return de;
    },
    get cuenta() {
      return cuenta;
    },
  };
}
