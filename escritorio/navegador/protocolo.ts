// Habla con el navegador por dos tubos que nadie más ve: mensajes JSON acabados en un byte cero.
import type { Readable, Writable } from 'node:stream';
import { SE_FUE } from '../tipos.ts';

// biome-ignore lint/suspicious/noExplicitAny: cada método del navegador trae su propia forma
export type Datos = Record<string, any>;

export interface Suceso {
  metodo: string;
  datos: Datos;
  sesion: string | undefined;
}

export interface Protocolo {
  pedir(metodo: string, datos?: Datos, sesion?: string): Promise<Datos>;
  alSuceso(f: (suceso: Suceso) => void): void;
  /** Rechaza lo que quede esperando: el navegador ya no está. */
  cortar(): void;
}

export function hablar(entrada: Writable, salida: Readable): Protocolo {
  const esperan = new Map<number, { bien(d: Datos): void; mal(e: Error): void; metodo: string }>();
  const oyentes: ((s: Suceso) => void)[] = [];
  let numero = 0;
  let cortado = false;
  let trozos: Buffer[] = [];

  function recibir(texto: string) {
    const m = JSON.parse(texto);
    if (m.id === undefined) {
      const suceso = { metodo: m.method, datos: m.params, sesion: m.sessionId };
      for (const oyente of oyentes) oyente(suceso);
      return;
    }
    const quien = esperan.get(m.id);
    esperan.delete(m.id);
    if (m.error) quien?.mal(new Error(`${quien.metodo}: ${m.error.message}`));
    else quien?.bien(m.result);
  }

  salida.on('data', (datos: Buffer) => {
    let desde = 0;
    for (let fin = datos.indexOf(0); fin >= 0; fin = datos.indexOf(0, desde)) {
      trozos.push(datos.subarray(desde, fin));
      const texto = trozos.length === 1 ? trozos[0]! : Buffer.concat(trozos);
      trozos = [];
      desde = fin + 1;
      recibir(texto.toString('utf8'));
    }
    if (desde < datos.length) trozos.push(datos.subarray(desde));
  });

  function cortar() {
    cortado = true;
    for (const { mal } of esperan.values()) mal(new Error(SE_FUE));
    esperan.clear();
  }
  // El tubo se rompe cuando matan al navegador: se nota al acabar su proceso, no aquí.
  entrada.on('error', cortar);
  salida.on('error', cortar);

  return {
    pedir(metodo, datos = {}, sesion) {
      if (cortado) return Promise.reject(new Error(SE_FUE));
      const id = ++numero;
      return new Promise((bien, mal) => {
        esperan.set(id, { bien, mal, metodo });
        entrada.write(
          `${JSON.stringify({ id, method: metodo, params: datos, sessionId: sesion })}\0`,
        );
      });
    },
    alSuceso: f => void oyentes.push(f),
    cortar,
  };
}
