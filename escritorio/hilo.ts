// El hilo con la página: contesta lo que pide, le avisa lo que pasa y le pregunta a la persona.
import { randomBytes } from 'node:crypto';
import type { Datos } from './navegador/protocolo.ts';
import type { Caja } from './tipos.ts';

/** Un valor cualquiera como expresión que la página vuelve a leer igual. */
const valor = (dato: unknown) =>
  dato === undefined ? 'undefined' : `JSON.parse(${JSON.stringify(JSON.stringify(dato))})`;

/** Lo que la página manda: una petición, un mensaje sin respuesta, la ruta de un archivo o algo del escritorio. */
type DeLaPagina =
  | ['pide', number, string, unknown[]]
  | ['manda', string, unknown]
  | ['ruta', number]
  | ['suyo', string, unknown];

export interface AlHilo {
  pedir(metodo: string, datos?: Datos): Promise<Datos>;
  alMensaje(canal: string, dato: unknown): void;
  /** Lo que la parte del escritorio que vive en la página cuenta. */
  alSuyo(que: string, dato: unknown): void;
}

export class Hilo {
  contestar: (canal: string, argumentos: unknown[]) => Promise<unknown> = async () => undefined;
  #salida = '';
  #entrada = '';
  readonly #al: AlHilo;
  readonly #cajas = new Set<{ caja: Caja; contestar(boton: number): void }>();

  constructor(al: AlHilo) {
    this.#al = al;
  }

  /** Nombres nuevos para cada página: nada de ella puede dar con ellos antes de que se borren. */
  estrenar(): { salida: string; entrada: string } {
    this.#salida = `v${randomBytes(9).toString('hex')}`;
    this.#entrada = `v${randomBytes(9).toString('hex')}`;
    return { salida: this.#salida, entrada: this.#entrada };
  }

  /** La página cargó: lo que se le estaba preguntando a la persona vuelve a verse. */
  seguir(): void {
    for (const pendiente of this.#cajas) void this.#mostrar(pendiente);
  }

  /** Ya no hay página: las cajas abiertas cuentan como cerradas. */
  acabar(): void {
    for (const { caja, contestar } of this.#cajas) contestar(caja.alCerrar);
  }

  llego({ name, payload }: Datos): void {
    if (name !== this.#salida) return;
    const mensaje = JSON.parse(payload) as DeLaPagina;
    if (mensaje[0] === 'pide') void this.#responder(mensaje[1], mensaje[2], mensaje[3]);
    else if (mensaje[0] === 'manda') this.#al.alMensaje(mensaje[1], mensaje[2]);
    else if (mensaje[0] === 'ruta') void this.#decirRuta(mensaje[1]);
    else this.#al.alSuyo(mensaje[1], mensaje[2]);
  }

  decir(canal: string, dato?: unknown): void {
    void this.#llamar('aviso', canal, dato);
  }

  decirSuyo(que: string, dato: unknown): void {
    void this.#llamar('suyo', que, dato);
  }

  preguntar(caja: Caja): Promise<number> {
    return new Promise(listo => {
      const pendiente = {
        caja,
        contestar: (boton: number) => {
          this.#cajas.delete(pendiente);
          listo(boton);
        },
      };
      this.#cajas.add(pendiente);
      void this.#mostrar(pendiente);
    });
  }

  async #mostrar({ caja, contestar }: { caja: Caja; contestar(boton: number): void }) {
    const boton = await this.#llamar('suyo', 'preguntar', caja);
    if (typeof boton === 'number') contestar(boton);
  }

  async #responder(id: number, canal: string, argumentos: unknown[]) {
    try {
      const respuesta = await this.contestar(canal, argumentos);
      await this.#llamar('respuesta', id, respuesta);
    } catch (error) {
      await this.#llamar('falla', id, error instanceof Error ? error.message : String(error));
    }
  }

  async #decirRuta(id: number) {
    const ruta = await this.#al
      .pedir('Runtime.evaluate', { expression: `${this.#entrada}.archivo(${id})` })
      .then(({ result }) => this.#al.pedir('DOM.getFileInfo', { objectId: result.objectId }))
      .then(({ path }) => path as string)
      .catch(() => null);
    await this.#llamar('respuesta', id, ruta);
  }

  /** Si la página se fue o está cambiando, se pierde: nada se guarda para después. */
  async #llamar(funcion: string, ...argumentos: unknown[]): Promise<unknown> {
    if (!this.#entrada) return;
    const expression = `globalThis.${this.#entrada}?.${funcion}(${argumentos.map(valor).join(',')})`;
    const espera = funcion === 'suyo' && { awaitPromise: true, returnByValue: true };
    const { result } = await this.#al
      .pedir('Runtime.evaluate', { expression, ...espera })
      .catch(() => ({ result: undefined }) as Datos);
    return result?.value;
  }
}
