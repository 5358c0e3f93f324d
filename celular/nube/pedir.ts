// Hablarle a la nube del despacho, que es quien sirve esta página.
import { ponerEnHora } from '../marco/reloj.ts';

/** Lo más que se espera sin que llegue nada. */
const PACIENCIA = 20_000;
/** Con la poca señal de un almacén, una foto sube así de despacio: bytes por milésima. */
const DESPACIO = 4;
/** Ni lo que sigue llegando se espera más. */
const EN_TOTAL = 10 * 60_000;

/** No hay señal, o la nube no contesta: lo que se iba a hacer se puede intentar después. */
export class SinSenal extends Error {}
/** Contestó que no, con su razón. */
export class Negado extends Error {
  codigo: number;
  /** Cómo se llama la razón, si la nube la dice. */
  razon: unknown;
  constructor(codigo: number, frase: string, razon?: unknown) {
    super(frase);
    this.codigo = codigo;
    this.razon = razon;
  }
}

export type Dicho = Record<string, unknown>;

/** Corta lo que ya no avanza. */
function crearPlazo(subida: number) {
  const corte = new AbortController();
  const cortar = () => corte.abort();
  const alFinal = setTimeout(cortar, EN_TOTAL);
  let sinAvance = setTimeout(cortar, PACIENCIA + subida / DESPACIO);
  return {
    senal: corte.signal,
    avanza() {
      clearTimeout(sinAvance);
      sinAvance = setTimeout(cortar, PACIENCIA);
    },
    acabo() {
      clearTimeout(sinAvance);
      clearTimeout(alFinal);
    },
  };
}

async function leerla({ body }: Response, avanza: () => void): Promise<Dicho> {
  const partes: Uint8Array<ArrayBuffer>[] = [];
  const lector = body!.getReader();
  for (let va = await lector.read(); !va.done; va = await lector.read()) {
    partes.push(va.value);
    avanza();
  }
  return JSON.parse(await new Blob(partes).text());
}

export async function pedir(
  acceso: string | null,
  metodo: 'GET' | 'POST',
  ruta: string,
  cuerpo?: Dicho,
): Promise<Dicho> {
  const body = cuerpo && JSON.stringify(cuerpo);
  const plazo = crearPlazo(body?.length ?? 0);
  let respuesta: Response;
  let dicho: Dicho;
  try {
    respuesta = await fetch(ruta, {
      method: metodo,
      cache: 'no-store',
      credentials: 'omit',
      headers: {
        ...(acceso && { Authorization: `Bearer ${acceso}` }),
        ...(body && { 'Content-Type': 'application/json' }),
      },
      ...(body && { body }),
      signal: plazo.senal,
    });
    ponerEnHora(respuesta.headers.get('Date'));
    plazo.avanza();
    dicho = await leerla(respuesta, plazo.avanza);
  } catch {
    throw new SinSenal('Sin señal, o la nube no contesta.');
  } finally {
    plazo.acabo();
  }
  if (respuesta.ok) return dicho;
  if (respuesta.status >= 500) throw new SinSenal('La nube no contesta.');
  throw new Negado(respuesta.status, String(dicho.error ?? 'La nube no lo aceptó.'), dicho.razon);
}
