// Los comentarios que la gente le manda a Varemo. No conoce los nombres de los clientes, que sólo le llegan
// cifrados; lo que sí reconoce a la vista no lo guarda.
import type { Hallazgo } from '../../../app/cimientos/nube/comun/envio.ts';
import { fechaDe, type Pedido, rechazar } from '../pedido.ts';

declare module '../datos.ts' {
  interface Despacho {
    comentarios?: ComentarioRecibido[];
  }
}

export interface ComentarioRecibido {
  folio: string;
  envio: string | null;
  de: string;
  fecha: string;
  /** Sin su imagen, que aquí sólo estorbaría. */
  pedido: Record<string, unknown>;
}

const DE_UN_CLIENTE: readonly [RegExp, string][] = [
  [/\b[A-ZÑ&]{3,4}\d{6}[A-Z0-9]{3}\b/g, 'parece un RFC'],
  [/\b[A-Z]{4}\d{6}[HMX][A-Z]{5}[A-Z0-9]\d\b/g, 'parece una CURP'],
  [/\b\d{18}\b/g, 'parece una CLABE'],
  [/[\w.+-]+@[\w-]+(?:\.[\w-]+)+/g, 'es un correo'],
  [/\$\s?\d[\d,]*(?:\.\d+)?/g, 'parece una cifra de un cliente'],
];

const revisar = (texto: string): Hallazgo[] =>
  DE_UN_CLIENTE.flatMap(([forma, porque]) =>
    (texto.match(forma) ?? []).map((que): Hallazgo => ({ que, donde: 'texto', porque })),
  );

export function recibirComentario({ despacho, persona, cuerpo, envio, ahora }: Pedido): object {
  despacho.comentarios ??= [];
  const recibidos = despacho.comentarios;
  const repetido = recibidos.find(uno => envio !== null && uno.envio === envio);
  if (repetido) return { ok: true, id: repetido.folio, folio: repetido.folio };
  const { texto } = cuerpo;
  if (typeof texto !== 'string' || !texto.trim()) return rechazar(400, 'Falta qué pasó.');
  const quitar = revisar(texto);
  if (quitar.length > 0) return { ok: false, quitar };
  const folio = `C-${String(recibidos.length + 1).padStart(3, '0')}`;
  recibidos.push({
    folio,
    envio,
    de: persona.id,
    fecha: fechaDe(ahora),
    pedido: { ...cuerpo, captura: Boolean(cuerpo.captura) },
  });
  return { ok: true, id: folio, folio };
}
