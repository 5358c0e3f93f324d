// Habla con el navegador por dos tubos que nadie más ve.
import type { Readable, Writable } from 'node:stream';
import { SE_FUE } from '../tipos.ts';
import { escribir, leer, mide } from './cbor.ts';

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
  let hay = 0;
  let falta = 0;

  function recibir(m: Datos) {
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
    trozos.push(datos);
    hay += datos.length;
    if (hay < falta) return;
    let bytes = Buffer.concat(trozos);
    for (falta = mide(bytes); bytes.length >= falta; falta = mide(bytes)) {
      recibir(leer(bytes));
      bytes = bytes.subarray(falta);
    }
    trozos = [bytes];
    hay = bytes.length;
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
        entrada.cork();
        for (const parte of escribir({ id, method: metodo, params: datos, sessionId: sesion }))
          entrada.write(parte);
        entrada.uncork();
      });
    },
    alSuceso: f => void oyentes.push(f),
    cortar,
  };
}
