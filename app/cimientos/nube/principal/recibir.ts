// Lo que contesta una dirección, entero o nada: ni quien manda un byte cada tanto ni quien no acaba nunca hacen
// esperar, ni ocupan, más de lo dicho.
import type { Hacer } from './llevar.ts';

export interface Limites {
  /** Los milisegundos que puede tardar en total. */
  enTotal: number;
  /** Los que puede estar sin mandar nada. */
  callada?: number;
  /** Lo más que se lee, ya descomprimido: una respuesta chica puede inflarse hasta acabarse la memoria. */
  tope: number;
}

/** `cuerpo` es null si no llegó entero, por lo que sea; `hora`, la que tiene quien contestó. */
export type Recibida =
  { codigo: number; cuerpo: Buffer | null; hora?: number } | { tardo: boolean };

async function leer(respuesta: Response, tope: number, alLlegar: () => void) {
  const partes: Uint8Array[] = [];
  let medida = 0;
  for await (const parte of respuesta.body ?? []) {
    alLlegar();
    medida += parte.length;
    if (medida > tope) return null;
    partes.push(parte);
  }
  return Buffer.concat(partes);
}

export async function recibir(
  direccion: string,
  opciones: RequestInit,
  { enTotal, callada = enTotal, tope }: Limites,
  hacer: Hacer,
): Promise<Recibida> {
  const corte = new AbortController();
  const cortar = () => corte.abort();
  const relojes = [setTimeout(cortar, enTotal), setTimeout(cortar, callada)];
  try {
    const respuesta = await hacer(direccion, {
      ...opciones,
      signal: corte.signal,
      // Una redirección se llevaría el acceso a otra dirección.
      redirect: 'manual',
    });
    const cuerpo = await leer(respuesta, tope, () => relojes[1]!.refresh()).catch(() => null);
    const hora = Date.parse(respuesta.headers.get('date') ?? '');
    return { codigo: respuesta.status, cuerpo, ...(hora && { hora }) };
  } catch {
    // El error de la red puede traer los encabezados: no pasa de aquí.
    return { tardo: corte.signal.aborted };
  } finally {
    relojes.forEach(clearTimeout);
  }
}
