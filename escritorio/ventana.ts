// Una ventana de la aplicación sobre la del navegador. La del navegador puede morir y volver: esta
// sigue siendo la misma, con lo que la aplicación le encargó.
import { debuglog } from 'node:util';
import { errorDeConsola } from './consola.ts';
import { Hilo } from './hilo.ts';
import { enPantalla } from './lugar.ts';
import type { Datos } from './navegador/protocolo.ts';
import { contestarPeticion, ORIGEN } from './navegador/servidor.ts';
import type { Marco } from './navegador/vivo.ts';
import { entrada } from './raton.ts';
import type { Caja, Lugar, OpcionesVentana, Tecla, Ventana } from './tipos.ts';

/** Lo que la ventana pide de quien la abrió. */
export interface Casa {
  /** Lo que corre antes que la página, ya armado con los nombres de su salida y su entrada. */
  inicio(salida: string, entrada: string, guion: string): string;
  extension(expresion: string): Promise<unknown>;
  /** Nada de esto sale en la pantalla: son fotos o pruebas. */
  sinVentana: boolean;
}

/** Con NODE_DEBUG=varemo se ve en la terminal cuándo pinta cada ventana. */
const rastro = debuglog('varemo');

type Oyente = (...datos: never[]) => void;

export class VentanaDeNavegador implements Ventana {
  destruida = false;
  /** La persona ya dijo que sí se cierre. */
  cerrandose = false;
  #seEnsena = false;
  /** El último lugar que se le conoce, para volver a él. */
  ultimo: Lugar | null = null;

  readonly opciones: OpcionesVentana;
  readonly #casa: Casa;
  readonly #hilo: Hilo;
  readonly #oyentes = new Map<string, Oyente[]>();
  /** Lo que pasa una vez por página: quien llega tarde se entera enseguida. */
  readonly #yaPaso = new Set<string>();
  #marco: Marco;
  #guion: string | null = null;
  #zoom: number;
  #atajos: readonly Tecla[] = [];
  #alAtajo: (tecla: Tecla) => void = () => {};
  #quererCerrar: () => boolean | Promise<boolean> = () => true;
  hayQuePreguntar: () => boolean = () => false;
  /** Lo que la página sabe: si detiene a quien la cierra. */
  #detiene = true;
  #preguntando = false;
  #recargando = false;
  /** Lo que se ve ya es su página, no la hoja en blanco con que nace el navegador. */
  #esSuya = false;

  constructor(opciones: OpcionesVentana, marco: Marco, casa: Casa) {
    this.opciones = opciones;
    this.#marco = marco;
    this.#casa = casa;
    this.#zoom = opciones.zoom ?? 1;
    this.#hilo = new Hilo({
      pedir: (metodo, datos) => this.#pedir(metodo, datos),
      alMensaje: (canal, dato) => this.#avisar('mensaje', canal, dato),
      alSuyo: (que, dato) => this.#suyo(que, dato as never),
    });
  }

  #pedir(metodo: string, datos: Datos = {}): Promise<Datos> {
    return this.#marco.protocolo.pedir(metodo, datos, this.#marco.sesion);
  }
  #al(que: string, f: Oyente) {
    this.#oyentes.set(que, [...(this.#oyentes.get(que) ?? []), f]);
    if (this.#yaPaso.has(que)) queueMicrotask(f as () => void);
  }
  #avisar(que: string, ...datos: unknown[]) {
    for (const f of this.#oyentes.get(que) ?? []) f(...(datos as never[]));
  }

  // — Su vida sobre el navegador —

  /** Toma la ventana del navegador: se queda con sus peticiones y carga su página. */
  async ocupar(marco: Marco): Promise<void> {
    this.#marco = marco;
    const { carpeta, guion = '' } = this.opciones;
    this.#esSuya = !carpeta;
    if (!carpeta) return;
    const { salida, entrada } = this.#hilo.estrenar();
    const source = this.#casa.inicio(salida, entrada, guion);
    const [puesto] = await Promise.all([
      this.#pedir('Page.addScriptToEvaluateOnNewDocument', { source }),
      this.#pedir('Runtime.addBinding', { name: salida }),
      this.#pedir('Fetch.enable', { patterns: [{ urlPattern: '*' }] }),
    ]);
    // Ya puesto todo: en una compu ocupada, la página podría nacer sin su puente.
    // Y la hoja en blanco con que nace el navegador puede quitarle su lugar: se pide hasta que quede.
    while (!(await this.#navegar()) && !this.#esSuya);
    this.#guion = puesto.identifier;
    // Si la página todavía no deja cambiar su tamaño, lo toma al cargar: no es razón para no abrir.
    await this.#tomarZoom();
  }

  async #tomarZoom(): Promise<void> {
    if (this.#zoom !== this.#marco.zoom) await this.ponerZoom(this.#zoom).catch(() => {});
  }

  /** Pide su página; contesta false si otra le ganó el lugar. */
  async #navegar(): Promise<boolean> {
    const { carpeta, direccion } = this.opciones;
    const url = carpeta ? `${ORIGEN}/${direccion}` : direccion;
    return (await this.#pedir('Page.navigate', { url })).errorText !== 'net::ERR_ABORTED';
  }

  /** Deja la ventana del navegador a la que la releva. */
  soltar(): Marco {
    const identifier = this.#guion;
    if (identifier)
      void this.#pedir('Page.removeScriptToEvaluateOnNewDocument', { identifier }).catch(() => {});
    this.destruida = true;
    return this.#marco;
  }

  /** La ventana del navegador se cerró de verdad. */
  acabo(): void {
    if (this.destruida) return;
    this.destruida = true;
    this.#seEnsena = false;
    this.#hilo.acabar();
    this.#avisar('cerrarse');
  }

  /** Pregunta a la aplicación; mientras contesta, volver a pedirlo es un no. */
  async sePuedeCerrar(): Promise<boolean> {
    if (this.#preguntando) return false;
    this.#preguntando = true;
    try {
      return await this.#quererCerrar();
    } finally {
      this.#preguntando = false;
    }
  }

  /** Lo que el navegador cuenta de esta ventana. */
  suceso(metodo: string, datos: Datos): void {
    const { protocolo, sesion } = this.#marco;
    if (metodo === 'Fetch.requestPaused')
      void contestarPeticion(protocolo, sesion, datos, this.opciones.carpeta).catch(() => {});
    else if (metodo === 'Runtime.bindingCalled') this.#hilo.llego(datos);
    else if (metodo === 'Page.frameNavigated') this.#esSuya ||= datos.frame.url.startsWith(ORIGEN);
    else if (metodo === 'Page.lifecycleEvent') {
      if (datos.name === 'firstPaint' && this.#esSuya) this.#alPintar(datos.timestamp);
    } else if (metodo === 'Page.loadEventFired') {
      if (this.#esSuya) this.#alTerminarDeCargar();
    } else if (metodo === 'Page.javascriptDialogOpening') void this.#quiereIrse(datos);
    else if (metodo === 'Inspector.targetCrashed') void this.recargar().catch(() => {});
    else {
      // Lo de la hoja en blanco con que nace el navegador no es de la página.
      const error = this.#esSuya ? errorDeConsola(metodo, datos) : null;
      if (error) this.#avisar('consola', error.mensaje, error.donde);
    }
  }

  /** La página lo cuenta cuando acaba de correr su guion: `segundo` dice cuándo se vio de verdad. */
  #alPintar(segundo: number) {
    const hace = Number(process.hrtime.bigint()) / 1e6 - segundo * 1000;
    const cual = this.opciones.direccion.slice(0, 16);
    rastro('primer cuadro de %s, hace %d ms', cual, Math.round(hace));
    this.#seEnsena = true;
    this.#yaPaso.add('cuadro');
    this.#avisar('cuadro');
  }

  #alTerminarDeCargar() {
    // El botón de «atrás» del ratón no regresa a la hoja en blanco con que nació.
    void this.#pedir('Page.resetNavigationHistory').catch(() => {});
    // Con un gesto de la persona de por medio, el navegador sí pregunta antes de cerrar.
    void this.#pedir('Runtime.evaluate', { expression: '0', userGesture: true }).catch(() => {});
    void this.#tomarZoom();
    this.#hilo.decirSuyo('detener', this.#detiene);
    if (this.#atajos.length > 0) this.#hilo.decirSuyo('atajos', this.#atajos);
    this.#hilo.seguir();
    this.#yaPaso.add('cargar');
    this.#avisar('cargar');
  }

  async #quiereIrse({ type }: Datos) {
    const alCerrar = type === 'beforeunload';
    // La hoja en blanco se va cuando llega la página: nadie quiere cerrar la ventana.
    const seVa = !this.#esSuya || this.#recargando || this.cerrandose || this.destruida;
    const accept = alCerrar && seVa;
    await this.#pedir('Page.handleJavaScriptDialog', { accept }).catch(() => {});
    if (alCerrar && !accept) await this.quiereCerrarse();
  }

  /** Sigue abierta mientras se pregunta. */
  async quiereCerrarse(): Promise<void> {
    if (!(await this.sePuedeCerrar())) return;
    this.cerrandose = true;
    this.#cerrarMarco();
  }

  cuidarCierre(): void {
    const detiene = this.hayQuePreguntar();
    if (detiene === this.#detiene) return;
    this.#detiene = detiene;
    this.#hilo.decirSuyo('detener', detiene);
  }

  #suyo(que: string, dato: never) {
    if (que === 'enfoco') this.#avisar('enfocar');
    else if (que === 'atajo') this.#alAtajo(dato);
    else if (que === 'lugar') void this.#recordarLugar(dato).catch(() => {});
    else if (que === 'editar') {
      const orden = { type: 'rawKeyDown', commands: [dato] };
      void this.#pedir('Input.dispatchKeyEvent', orden).catch(() => {});
    }
  }

  get visible(): boolean {
    return this.#seEnsena && !this.#casa.sinVentana;
  }
  get zoom(): number {
    return this.#zoom;
  }

  // — Lo que la aplicación le encarga —

  atender(contestar: (canal: string, argumentos: unknown[]) => Promise<unknown>): void {
    this.#hilo.contestar = async (canal, argumentos) => {
      try {
        return await contestar(canal, argumentos);
      } finally {
        // Con eso pudo empezar algo que se perdería, y la persona puede cerrarla enseguida.
        this.cuidarCierre();
      }
    };
  }
  decir(canal: string, dato?: unknown): void {
    if (!this.destruida) this.#hilo.decir(canal, dato);
  }
  preguntar = (caja: Caja): Promise<number> => this.#hilo.preguntar(caja);
  atajos(lista: readonly Tecla[], f: (tecla: Tecla) => void): void {
    this.#atajos = lista;
    this.#alAtajo = f;
    this.#hilo.decirSuyo('atajos', lista);
  }

  alMensaje = (f: (canal: string, dato: unknown) => void) => this.#al('mensaje', f);
  alPrimerCuadro = (f: () => void) => this.#al('cuadro', f);
  alCargar = (f: () => void) => this.#al('cargar', f);
  alEnfocar = (f: () => void) => this.#al('enfocar', f);
  alCerrarse = (f: () => void) => this.#al('cerrarse', f);
  alErrorDeConsola = (f: (mensaje: string, donde: string) => void) => this.#al('consola', f);
  alQuererCerrar(f: () => boolean | Promise<boolean>, hayQuePreguntar = () => true): void {
    this.#quererCerrar = f;
    this.hayQuePreguntar = hayQuePreguntar;
  }

  // — Su lugar en la pantalla —

  readonly #pantalla = enPantalla(() => this.#marco);
  minimizada = this.#pantalla.minimizada;
  lugar = this.#pantalla.lugar;
  ponerTamano = this.#pantalla.ponerTamano;
  restaurar = this.#pantalla.restaurar;

  async #recordarLugar(lugar: Lugar) {
    this.ultimo = lugar;
    const { ancho, alto } = await this.opciones.minimo;
    if (lugar.ancho < ancho || lugar.alto < alto)
      await this.ponerTamano({
        ancho: Math.max(lugar.ancho, ancho),
        alto: Math.max(lugar.alto, alto),
      });
  }
  async mostrar(): Promise<void> {
    if (this.destruida) return;
    await this.restaurar();
    this.#seEnsena = true;
  }
  async ocultar(): Promise<void> {
    this.#seEnsena = false;
    await this.#pantalla.minimizar();
  }
  async enfocar(): Promise<void> {
    await this.#pedir('Page.bringToFront');
  }
  llamar(): void {
    void this.#casa.extension('escritorio.llamar()').catch(() => {});
  }
  async ponerZoom(factor: number): Promise<void> {
    this.#zoom = factor;
    await this.#casa.extension(`escritorio.zoom(${Number(factor)})`);
    this.#marco.zoom = factor;
    // Otro pedido en el mismo instante pudo leer el de antes y no cambiar nada.
    await this.#tomarZoom();
  }

  destruir(): void {
    if (this.destruida) return;
    this.destruida = true;
    this.#cerrarMarco();
  }
  #cerrarMarco() {
    const { protocolo, objetivo } = this.#marco;
    void protocolo.pedir('Target.closeTarget', { targetId: objetivo }).catch(() => {});
  }
  async recargar(): Promise<void> {
    this.#recargando = true;
    try {
      await this.#navegar();
    } finally {
      this.#recargando = false;
    }
  }

  // — Para las fotos y las pruebas —

  async evaluar<T>(expression: string): Promise<T> {
    const como = { awaitPromise: true, returnByValue: true, userGesture: true };
    const { result, exceptionDetails: falla } = await this.#pedir('Runtime.evaluate', {
      expression,
      ...como,
    });
    if (falla) throw new Error(falla.exception?.description ?? falla.text);
    return result.value as T;
  }
  async foto(zona?: Lugar): Promise<Buffer> {
    const clip = zona && { x: zona.x, y: zona.y, width: zona.ancho, height: zona.alto, scale: 1 };
    const como = { format: 'png', optimizeForSpeed: true, ...(clip && { clip }) };
    return (await this.#pedir('Page.captureScreenshot', como)).data;
  }
  readonly #entradas = entrada((metodo, datos) => this.#pedir(metodo, datos));
  clic = this.#entradas.clic;
  mover = this.#entradas.mover;
  rueda = this.#entradas.rueda;
  tecla = this.#entradas.tecla;
  escribir = this.#entradas.escribir;
}
