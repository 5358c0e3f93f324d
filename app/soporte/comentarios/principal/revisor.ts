// Quien revisa un comentario es un programa del plugin, que conoce los nombres de todas las auditorías.
import type { Hallazgo } from '../../../cimientos/nube/comun/envio.ts';
import type { Anotar } from '../../../cimientos/nucleo/principal/aparte.ts';
import { leerNegativa, ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { CorrerPrograma } from '../../../cimientos/programas/principal/tipos.ts';
import type { Diagnostic } from '../../diagnostico/comun/registros.ts';
import { faltaPython, porQuitar, sinRevisor } from '../comun/palabras.ts';
import type { CommentRequest, Contexto, NoSalio } from '../comun/registros.ts';

/** Como saldría. */
export interface Revisado {
  ok: true;
  texto: string;
  /** La imagen sale con él. */
  captura: boolean;
  /** Cuántos renglones se le quitaron a lo que agrega la aplicación. */
  quitados: number;
  contexto: Contexto;
  diagnostico?: Diagnostic;
}

export type Revisar = (pedido: CommentRequest) => Promise<Revisado | NoSalio>;

interface Piezas {
  programa: CorrerPrograma;
  /** Los argumentos con que un programa sabe cómo se llaman las auditorías de esta compu. */
  trabajosDeLaCompu: () => Promise<readonly string[]>;
  anotar: Anotar;
}

interface Dicho extends Partial<Omit<Revisado, 'ok'>> {
  ok?: boolean;
  quitar?: Hallazgo[];
  error?: string;
}

/** Leer lo que dice una imagen tarda. */
const LIMITE = 3 * 60_000;
const SIN_LINUX =
  'Los comentarios se revisan en Linux, que todavía no está listo: intenta otra vez en un minuto. Si falló al preparar tu compu, usa “Mandar diagnóstico” en “Preparando tu compu”.';
const NO_SE_REVISO = 'No se pudo revisar. Intenta otra vez.';

export function crearRevisor({ programa, trabajosDeLaCompu, anotar }: Piezas): Revisar {
  return async pedido => {
    const { salida, sinLinux, sinPython } = await programa(
      'comentarios.py',
      ['revisar', '--desde', '-', '--json', ...(await trabajosDeLaCompu())],
      { entrada: JSON.stringify(pedido), limite: LIMITE },
    );
    if (sinLinux) return { ok: false, texto: SIN_LINUX };
    const dicho = ultimoJson(salida) as Dicho | null;
    if (!dicho) {
      const ultimo = leerNegativa(salida).error.slice(0, 200);
      anotar(`no corrió la revisión de un comentario: ${ultimo || 'sin salida'}`);
      return sinRevisor(sinPython === true || faltaPython(salida));
    }
    if (dicho.quitar?.length) return porQuitar(dicho.quitar, false);
    if (!dicho.ok || !dicho.contexto) return { ok: false, texto: dicho.error || NO_SE_REVISO };
    return {
      ok: true,
      texto: dicho.texto ?? pedido.texto,
      captura: dicho.captura === true,
      quitados: dicho.quitados ?? 0,
      contexto: dicho.contexto,
      ...(dicho.diagnostico && { diagnostico: dicho.diagnostico }),
    };
  };
}
