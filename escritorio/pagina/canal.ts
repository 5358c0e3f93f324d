// El hilo entre la página y el escritorio. Corre antes que cualquier guion de la página, se queda
// con la única salida que el navegador ofrece y la borra de la vista.

/** Lo que el guion de la aplicación recibe para armar el objeto que la página ve. */
export interface Canal {
  pedir(canal: string, argumentos: unknown[]): Promise<unknown>;
  mandar(canal: string, dato: unknown): void;
  al(canal: string, f: (dato: unknown) => void): void;
  rutaDe(archivo: File): Promise<string | null>;
}

export interface Hilo extends Canal {
  /** Lo que el propio escritorio manda y oye, aparte de lo de la aplicación. */
  suyo(que: string, dato?: unknown): void;
  alSuyo(que: string, f: (dato: never) => unknown): void;
}

interface Espera {
  bien(valor: unknown): void;
  mal(error: Error): void;
}

/** Lo más que se espera a que se suelte el botón del ratón. */
const LO_MAS = 1000;

/**
 * Lo que llega a medio clic se entrega al soltar el botón: si la página lo pintara antes, lo que se está picando ya sería
 * otro y el clic se perdería.
 */
function crearEntrega(): (entregar: () => void) => void {
  const esperan: (() => void)[] = [];
  let oprimido = false;
  let reloj = 0;
  const vaciar = () => {
    for (const entregar of esperan.splice(0)) entregar();
  };
  const soltar = () => {
    clearTimeout(reloj);
    oprimido = false;
    // El clic va en seguida, antes que cualquier otra cosa.
    setTimeout(() => oprimido || vaciar());
  };
  const en = (suceso: string, f: () => void) => addEventListener(suceso, f, { capture: true });
  en('pointerdown', () => {
    clearTimeout(reloj);
    oprimido = true;
    reloj = setTimeout(soltar, LO_MAS) as unknown as number;
  });
  for (const suceso of ['pointerup', 'pointercancel']) en(suceso, soltar);
  return entregar => {
    esperan.push(entregar);
    // Lo que pidió el clic llega en su turno, sin esperar al reloj.
    if (!oprimido) vaciar();
  };
}

export function crearHilo(salida: string, entrada: string): Hilo {
  const global = globalThis as unknown as Record<string, unknown>;
  const enviar = global[salida] as (texto: string) => void;
  delete global[salida];

  const esperan = new Map<number, Espera>();
  const oyentes = new Map<string, ((dato: unknown) => void)[]>();
  const propios = new Map<string, (dato: never) => unknown>();
  const archivos = new Map<number, File>();
  // Cada página cuenta desde otro lugar: lo que pidió una que se cayó no se le contesta a la que sigue.
  let numero = Date.now();

  const decir = (...mensaje: unknown[]) => enviar(JSON.stringify(mensaje));
  const esperar = (mandar: (id: number) => void) =>
    new Promise<unknown>((bien, mal) => {
      const id = ++numero;
      esperan.set(id, { bien, mal });
      mandar(id);
    });

  const aLaPagina = crearEntrega();
  const contestar = (id: number, como: (quien: Espera) => void) =>
    aLaPagina(() => {
      const quien = esperan.get(id);
      esperan.delete(id);
      if (quien) como(quien);
    });
  const recibir = {
    respuesta: (id: number, valor: unknown) => contestar(id, ({ bien }) => bien(valor)),
    falla: (id: number, mensaje: string) => contestar(id, ({ mal }) => mal(new Error(mensaje))),
    aviso: (canal: string, dato: unknown) =>
      aLaPagina(() => {
        for (const oyente of oyentes.get(canal) ?? [])
          try {
            oyente(dato);
          } catch (error) {
            // El aviso llega desde afuera de la página: sin esto, la falla no se sabría.
            reportError(error);
          }
      }),
    suyo: (que: string, dato: never) => propios.get(que)?.(dato),
    archivo: (id: number) => archivos.get(id),
  };
  Object.defineProperty(global, entrada, { value: Object.freeze(recibir) });

  return {
    pedir(canal, argumentos) {
      // Un argumento que no se dio no existe: no se vuelve un null.
      while (argumentos.length > 0 && argumentos.at(-1) === undefined) argumentos.pop();
      return esperar(id => decir('pide', id, canal, argumentos));
    },
    mandar: (canal, dato) => decir('manda', canal, dato),
    al(canal, f) {
      oyentes.set(canal, [...(oyentes.get(canal) ?? []), f]);
    },
    async rutaDe(archivo) {
      let id = 0;
      try {
        const ruta = await esperar(n => {
          id = n;
          archivos.set(n, archivo);
          decir('ruta', n);
        });
        return (ruta as string | null) || null;
      } catch {
        return null;
      } finally {
        archivos.delete(id);
      }
    },
    suyo: (que, dato) => decir('suyo', que, dato),
    alSuyo: (que, f) => void propios.set(que, f),
  };
}
