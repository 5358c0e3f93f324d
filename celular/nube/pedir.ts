// Hablarle a la nube del despacho, que es quien sirve esta página.
import { ponerEnHora } from '../marco/reloj.ts';

const PACIENCIA = 20_000;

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

export async function pedir(
  acceso: string | null,
  metodo: 'GET' | 'POST',
  ruta: string,
  cuerpo?: Dicho,
): Promise<Dicho> {
  let respuesta: Response;
  let dicho: Dicho;
  try {
    respuesta = await fetch(ruta, {
      method: metodo,
      cache: 'no-store',
      credentials: 'omit',
      headers: {
        ...(acceso && { Authorization: `Bearer ${acceso}` }),
        ...(cuerpo && { 'Content-Type': 'application/json' }),
      },
      ...(cuerpo && { body: JSON.stringify(cuerpo) }),
      signal: AbortSignal.timeout(PACIENCIA),
    });
    ponerEnHora(respuesta.headers.get('Date'));
    dicho = await respuesta.json();
  } catch {
    throw new SinSenal('Sin señal, o la nube no contesta.');
  }
  if (respuesta.ok) return dicho;
  if (respuesta.status >= 500) throw new SinSenal('La nube no contesta.');
  throw new Negado(respuesta.status, String(dicho.error ?? 'La nube no lo aceptó.'), dicho.razon);
}
