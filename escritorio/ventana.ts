// Una ventana de la aplicación sobre la del navegador. La del navegador puede morir y volver: esta
// sigue siendo la misma, con lo que la aplicación le encargó.
import { randomBytes } from 'node:crypto';
import { debuglog } from 'node:util';
import type { Datos, Protocolo } from './navegador/protocolo.ts';
import { contestarPeticion, ORIGEN } from './navegador/servidor.ts';
import { entrada } from './raton.ts';
import type { Caja, Lugar, OpcionesVentana, Tecla, Ventana } from './tipos.ts';

export interface Marco {
  protocolo: Protocolo;
  sesion: string;
  objetivo: string;
}

/** Lo que la ventana pide de quien la abrió. */
export interface Casa {
  /** Lo que corre antes que la página, ya armado; recibe los nombres de su salida y su entrada. */
  inicio(salida: string, entrada: string, guion: string): string;
  extension(expresion: string): Promise<unknown>;
}

/** Con NODE_DEBUG=varemo se ve en la terminal cuándo pinta cada ventana. */
const rastro = debuglog('varemo');

const literal = (valor: unknown) => JSON.stringify(JSON.stringify(valor));

export class VentanaDeNavegador implements Ventana {
  destruida = false;
  /** La persona ya dijo que sí se cierre. */
  cerrandose = false;
  visible = false;
  /** El último lugar que se le conoce, para volver a él. */
  ultimo: Lugar | null = null;

  readonly opciones: OpcionesVentana;
  readonly #casa: Casa;
  #marco: Marco;
  #entrada = '';
  #salida = '';
  #guion: string | null = null;
  #zoom = 1;
  #atajos: readonly Tecla[] = [];
  #contestar: (canal: string, argumentos: unknown[]) => Promise<unknown> = async () => undefined;
  #alAtajo: (tecla: Tecla) => void = () => {};
  #quererCerrar: () => boolean | Promise<boolean> = () => true;
  #preguntando = false;
  #recargando = false;
  /** Lo que se ve ya es su página, no la hoja en blanco con que nace el navegador. */
  #esSuya = false;
  #pinto = false;
  #cargo = false;
  readonly #oyentes = new Map<string, ((...datos: never[]) => void)[]>();
  #cajas: { caja: Caja; contestar(boton: number): void }[] = [];

  constructor(opciones: OpcionesVentana, marco: Marco, casa: Casa) {
    this.opciones = opciones;
    this.#marco = marco;
    this.#casa = casa;
    this.#zoom = opciones.zoom ?? 1;
  }

  // — La vida sobre el navegador —

  /** Ocupa la ventana del navegador: se queda con sus peticiones y carga su página. */
  async ocupar(marco = this.#marco): Promise<void> {
    this.#marco = marco;
    const { carpeta, direccion, guion = '' } = this.opciones;
    this.#esSuya = !carpeta;
    if (!carpeta) return;
    // Nombres distintos cada vez: nada de la página puede dar con ellos antes de que se borren.
    this.#salida = `v${randomBytes(9).toString('hex')}`;
    this.#entrada = `v${randomBytes(9).toString('hex')}`;
    const pedidos = [
      this.#pedir('Runtime.addBinding', { name: this.#salida }),
      this.#pedir('Fetch.enable', { patterns: [{ urlPattern: '*' }] }),
      this.#pedir('Page.addScriptToEvaluateOnNewDocument', {
        source: this.#casa.inicio(this.#salida, this.#entrada, guion),
      }),
      this.#pedir('Page.navigate', { url: `${ORIGEN}/${direccion}` }),
    ];
    this.#guion = (await pedidos[2])?.identifier ?? null;
    await Promise.all(pedidos);
    if (this.#zoom !== 1) await this.ponerZoom(this.#zoom);
  }

  /** Deja la ventana del navegador a la que la releva. */
  soltar(): Marco {
    if (this.#guion)
      void this.#pedir('Page.removeScriptToEvaluateOnNewDocument', {
        identifier: this.#guion,
      }).catch(() => {});
    this.destruida = true;
    return this.#marco;
  }

  /** La ventana del navegador se cerró de verdad. */
  acabo(): void {
    if (this.destruida) return;
    this.destruida = true;
    this.visible = false;
    this.#avisar('cerrarse');
  }

  /** Si nadie quiso cerrarla pero el navegador ya no está, contesta si hay que volver a abrirla. */
  async sePuedeCerrar(): Promise<boolean> {
    if (this.#preguntando) return false;
    this.#preguntando = true;
    try {
      return await this.#quererCerrar();
    } finally {
      this.#preguntando = false;
    }
  }

  suceso(metodo: string, datos: Datos): void {
    switch (metodo) {
      case 'Fetch.requestPaused':
        void contestarPeticion(
          this.#marco.protocolo,
          this.#marco.sesion,
          datos,
          this.opciones.carpeta,
        ).catch(() => {});
        break;
      case 'Runtime.bindingCalled':
        if (datos.name === this.#salida) this.#recibir(JSON.parse(datos.payload));
        break;
      case 'Page.lifecycleEvent':
        if (datos.name === 'firstPaint' && this.#esSuya) this.#primerCuadro();
        break;
      case 'Page.frameNavigated':
        if (datos.frame.url.startsWith(ORIGEN)) this.#esSuya = true;
        break;
      case 'Page.loadEventFired':
        if (this.#esSuya) this.#alTerminarDeCargar();
        break;
      case 'Page.javascriptDialogOpening':
        void this.#dialogoDelNavegador(datos);
        break;
      case 'Inspector.targetCrashed':
        void this.recargar().catch(() => {});
        break;
      case 'Runtime.exceptionThrown': {
        const { exceptionDetails: d } = datos;
        this.#errorDeConsola(d.exception?.description ?? d.text, d.url, d.lineNumber);
        break;
      }
      case 'Runtime.consoleAPICalled':
        if (datos.type === 'error') {
          const texto = datos.args.map((a: Datos) => a.value ?? a.description ?? '').join(' ');
          const marco = datos.stackTrace?.callFrames?.[0];
          this.#errorDeConsola(texto, marco?.url, marco?.lineNumber);
        }
        break;
      case 'Log.entryAdded':
        if (datos.entry.level === 'error')
          this.#errorDeConsola(datos.entry.text, datos.entry.url, datos.entry.lineNumber);
        break;
    }
  }

  #errorDeConsola(texto: string, url = '', renglon = 0) {
    this.#avisar('consola', texto, `${url.split('/').at(-1) ?? ''}:${renglon + 1}`);
  }

  #primerCuadro() {
    rastro('primer cuadro de %s', this.opciones.direccion.slice(0, 16));
    this.visible = true;
    this.#pinto = true;
    this.#avisar('cuadro');
  }

  #alTerminarDeCargar() {
    // Con un gesto de la persona de por medio, el navegador sí pregunta antes de cerrar.
    void this.#pedir('Runtime.evaluate', { expression: '0', userGesture: true }).catch(() => {});
    if (this.#atajos.length > 0) this.#decirSuyo('atajos', this.#atajos);
    for (const { caja, contestar } of this.#cajas) void this.#mostrarCaja(caja, contestar);
    this.#cargo = true;
    this.#avisar('cargar');
  }

  async #dialogoDelNavegador(datos: Datos) {
    const accept =
      datos.type === 'beforeunload' && (this.#recargando || this.cerrandose || this.destruida);
    await this.#pedir('Page.handleJavaScriptDialog', { accept }).catch(() => {});
    if (datos.type === 'beforeunload' && !accept && (await this.sePuedeCerrar()))
      this.destruir(true);
  }

  // — El hilo con la página —

  #pedir(metodo: string, datos: Datos = {}): Promise<Datos> {
    return this.#marco.protocolo.pedir(metodo, datos, this.#marco.sesion);
  }

  #enPagina(funcion: string, ...argumentos: string[]) {
    if (this.destruida || !this.#entrada) return;
    const expression = `globalThis.${this.#entrada}?.${funcion}(${argumentos.join(',')})`;
    return this.#pedir('Runtime.evaluate', { expression }).catch(() => {});
  }

  #decirSuyo(que: string, dato: unknown) {
    void this.#enPagina('suyo', JSON.stringify(que), `JSON.parse(${literal(dato)})`);
  }

  #recibir([clase, ...resto]: [string, ...unknown[]]) {
    if (clase === 'pide') void this.#responder(...(resto as [number, string, unknown[]]));
    else if (clase === 'manda') this.#avisar('mensaje', ...resto);
    else if (clase === 'ruta') void this.#decirRuta(resto[0] as number);
    else if (clase === 'suyo') this.#suyo(resto[0] as string, resto[1] as never);
  }

  async #responder(id: number, canal: string, argumentos: unknown[]) {
    try {
      const valor = await this.#contestar(canal, argumentos);
      await this.#enPagina(
        'respuesta',
        String(id),
        ...(valor === undefined ? [] : [`JSON.parse(${literal(valor)})`]),
      );
    } catch (error) {
      await this.#enPagina(
        'falla',
        String(id),
        JSON.stringify(error instanceof Error ? error.message : String(error)),
      );
    }
  }

  async #decirRuta(id: number) {
    const ruta = await this.#pedir('Runtime.evaluate', {
      expression: `${this.#entrada}.archivo(${id})`,
    })
      .then(({ result }) => this.#pedir('DOM.getFileInfo', { objectId: result.objectId }))
      .then(({ path }) => path as string)
      .catch(() => null);
    await this.#enPagina('respuesta', String(id), JSON.stringify(ruta));
  }

  #suyo(que: string, dato: never) {
    if (que === 'enfoco') this.#avisar('enfocar');
    else if (que === 'atajo') this.#alAtajo(dato);
    else if (que === 'editar')
      void this.#pedir('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: [dato] }).catch(
        () => {},
      );
    else if (que === 'lugar') void this.#recordarLugar(dato);
  }

  async #recordarLugar(lugar: Lugar) {
    this.ultimo = lugar;
    const { ancho, alto } = this.opciones.minimo;
    if (lugar.ancho >= ancho && lugar.alto >= alto) return;
    await this.#bordes({ width: Math.max(lugar.ancho, ancho), height: Math.max(lugar.alto, alto) });
  }

  // — Lo que la aplicación le pide —

  atender(contestar: (canal: string, argumentos: unknown[]) => Promise<unknown>): void {
    this.#contestar = contestar;
  }

  decir(canal: string, dato?: unknown): void {
    void this.#enPagina(
      'aviso',
      JSON.stringify(canal),
      ...(dato === undefined ? [] : [`JSON.parse(${literal(dato)})`]),
    );
  }

  #al(que: string, f: (...datos: never[]) => void) {
    this.#oyentes.set(que, [...(this.#oyentes.get(que) ?? []), f]);
  }
  #avisar(que: string, ...datos: unknown[]) {
    for (const f of this.#oyentes.get(que) ?? []) f(...(datos as never[]));
  }
  alMensaje = (f: (canal: string, dato: unknown) => void) => this.#al('mensaje', f);
  /** Quien llega tarde al primer cuadro o a la primera carga se entera enseguida. */
  alPrimerCuadro = (f: () => void) => {
    this.#al('cuadro', f);
    if (this.#pinto) queueMicrotask(f);
  };
  alCargar = (f: () => void) => {
    this.#al('cargar', f);
    if (this.#cargo) queueMicrotask(f);
  };
  alEnfocar = (f: () => void) => this.#al('enfocar', f);
  alCerrarse = (f: () => void) => this.#al('cerrarse', f);
  alErrorDeConsola = (f: (mensaje: string, donde: string) => void) => this.#al('consola', f);
  alQuererCerrar(f: () => boolean | Promise<boolean>): void {
    this.#quererCerrar = f;
  }
  atajos(lista: readonly Tecla[], f: (tecla: Tecla) => void): void {
    this.#atajos = lista;
    this.#alAtajo = f;
    this.#decirSuyo('atajos', lista);
  }

  /** La caja queda pendiente hasta que se conteste, aunque la página se recargue en medio. */
  preguntar(caja: Caja): Promise<number> {
    return new Promise(contestar => {
      const pendiente = {
        caja,
        contestar: (boton: number) => {
          this.#cajas = this.#cajas.filter(c => c !== pendiente);
          contestar(boton);
        },
      };
      this.#cajas.push(pendiente);
      this.#al('cerrarse', () => pendiente.contestar(caja.alCerrar));
      void this.#mostrarCaja(caja, pendiente.contestar);
    });
  }

  async #mostrarCaja(caja: Caja, contestar: (boton: number) => void) {
    const expression = `globalThis.${this.#entrada}?.suyo('preguntar', JSON.parse(${literal(caja)}))`;
    const { result } = await this.#pedir('Runtime.evaluate', {
      expression,
      awaitPromise: true,
      returnByValue: true,
    }).catch(() => ({ result: {} }) as Datos);
    if (typeof result?.value === 'number') contestar(result.value);
  }

  async #bordes(bounds: Datos) {
    const { windowId } = await this.#marco.protocolo.pedir('Browser.getWindowForTarget', {
      targetId: this.#marco.objetivo,
    });
    await this.#marco.protocolo.pedir('Browser.setWindowBounds', { windowId, bounds });
  }

  async minimizada(): Promise<boolean> {
    const { bounds } = await this.#marco.protocolo.pedir('Browser.getWindowForTarget', {
      targetId: this.#marco.objetivo,
    });
    return bounds.windowState === 'minimized';
  }
  async lugar(): Promise<Lugar & { maximizada: boolean }> {
    const { bounds: b } = await this.#marco.protocolo.pedir('Browser.getWindowForTarget', {
      targetId: this.#marco.objetivo,
    });
    return {
      x: b.left ?? 0,
      y: b.top ?? 0,
      ancho: b.width,
      alto: b.height,
      maximizada: b.windowState === 'maximized',
    };
  }
  async restaurar(): Promise<void> {
    if (await this.minimizada()) await this.#bordes({ windowState: 'normal' });
  }
  async mostrar(): Promise<void> {
    if (this.destruida) return;
    await this.restaurar();
    this.visible = true;
  }
  async ocultar(): Promise<void> {
    this.visible = false;
    await this.#bordes({ windowState: 'minimized' });
  }
  async enfocar(): Promise<void> {
    await this.#pedir('Page.bringToFront');
  }
  llamar(): void {
    void this.#casa.extension('escritorio.llamar()').catch(() => {});
  }

  /** `deVerdad` es la persona quien la cierra: quien la oye se entera. */
  destruir(deVerdad = false): void {
    if (this.destruida) return;
    if (deVerdad) this.cerrandose = true;
    else this.destruida = true;
    void this.#marco.protocolo
      .pedir('Target.closeTarget', { targetId: this.#marco.objetivo })
      .catch(() => {});
  }
  async recargar(): Promise<void> {
    this.#recargando = true;
    try {
      await this.#pedir('Page.navigate', { url: `${ORIGEN}/${this.opciones.direccion}` });
    } finally {
      this.#recargando = false;
    }
  }
  async ponerZoom(factor: number): Promise<void> {
    this.#zoom = factor;
    await this.#casa.extension(`escritorio.zoom(${Number(factor)})`);
  }

  // — Para las fotos y las pruebas —

  async evaluar<T>(expression: string): Promise<T> {
    const { result, exceptionDetails } = await this.#pedir('Runtime.evaluate', {
      expression,
      awaitPromise: true,
      returnByValue: true,
      userGesture: true,
    });
    if (exceptionDetails)
      throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result.value as T;
  }
  async foto(zona?: Lugar): Promise<Buffer> {
    const clip = zona && { x: zona.x, y: zona.y, width: zona.ancho, height: zona.alto, scale: 1 };
    const { data } = await this.#pedir('Page.captureScreenshot', {
      format: 'png',
      optimizeForSpeed: true,
      ...(clip && { clip }),
    });
    return Buffer.from(data, 'base64');
  }
  async ponerTamano({ ancho, alto }: { ancho: number; alto: number }): Promise<void> {
    await this.#bordes({ width: ancho, height: alto });
  }
  readonly #entradas = entrada((metodo, datos) => this.#pedir(metodo, datos));
  clic = this.#entradas.clic;
  mover = this.#entradas.mover;
  rueda = this.#entradas.rueda;
  tecla = this.#entradas.tecla;
  escribir = this.#entradas.escribir;
}
