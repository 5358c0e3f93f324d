// Revisar un comentario y mandarlo. Sale justo lo que la persona vio: lo revisado se guarda, y sólo eso se
// manda, una vez.
import { readFile } from 'node:fs/promises';
import { dirname, isAbsolute, resolve } from 'node:path';
import type { Envio } from '../../../cimientos/nube/comun/envio.ts';
import type { Comentario } from '../../../cimientos/nube/principal/por_mandar.ts';
import { esLaNube, type Red } from '../../../cimientos/nube/principal/red.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { DiagnosticoArmado, DiagnosticPreview } from '../../diagnostico/comun/registros.ts';
import { filas, resultado, seQuito } from '../comun/palabras.ts';
import type { comentarios as tabla } from '../comun/puente.ts';
import type { ComentarioEscrito, ComentarioMandado, CommentRequest } from '../comun/registros.ts';
import type { ContextoDe } from './contexto.ts';
import { DE_UNA_REVISION } from './reglas.ts';
import type { Revisar } from './revisor.ts';

export interface PiezasDeComentar {
  contextoDe: ContextoDe;
  carpetaCapturas: string;
  /** El de esta compu, ya sin nombres. */
  armarDiagnostico: (origen: 'comentario') => Promise<DiagnosticoArmado>;
  verDiagnostico: (armado: DiagnosticoArmado) => DiagnosticPreview | null;
  revisar: Revisar;
  enviar: (comentario: Comentario) => Promise<Envio>;
  red: Pick<Red, 'revisarRed' | 'conexion'>;
  /** Donde el programa anota lo que se mandó desde aquí. */
  archivoDeMandados: () => string;
}

const CUANTOS = 20;

const conDiagnostico = ({ tipo, diagnostico }: ComentarioEscrito) =>
  tipo === 'error' && diagnostico === true;

/** Dos con la misma firma dicen lo mismo. */
const firmaComentario = (escrito: ComentarioEscrito): string =>
  JSON.stringify([
    escrito.tipo,
    escrito.texto.trim(),
    escrito.captura ?? null,
    conDiagnostico(escrito),
  ]);

/** Lo que escribieron aquí, del más nuevo al más viejo; un renglón dañado se salta. */
export function mandados(archivo: string): ComentarioMandado[] {
  const todos = archivo.split('\n').flatMap(renglon => {
    try {
      const dicho: unknown = JSON.parse(renglon);
      const suyo =
        esRegistro(dicho) && dicho.id && !String(dicho.texto).startsWith(DE_UNA_REVISION);
      return suyo ? [dicho as unknown as ComentarioMandado] : [];
    } catch {
      return [];
    }
  });
  return todos.reverse().slice(0, CUANTOS);
}

const comoSeVe = (ruta: string): Promise<string | null> =>
  readFile(ruta, 'base64').then(
    datos => `data:image/png;base64,${datos}`,
    () => null,
  );

type Contesta = Pick<
  Respuestas<typeof tabla>,
  'contextoComentario' | 'revisarComentario' | 'enviarComentario' | 'comentariosMandados'
>;

export function crearComentar(piezas: PiezasDeComentar): Contesta {
  const { contextoDe, carpetaCapturas } = piezas;
  /** Por su firma: una revisión que acaba tarde, o un reporte de un clic, no le quita la suya a la que ya se vio. */
  const porMandar = new Map<string, CommentRequest>();

  /** Sólo sale una imagen que guardó la aplicación. */
  function suCaptura(ruta: string | null): string | null {
    if (typeof ruta !== 'string' || !isAbsolute(ruta)) return null;
    const completa = resolve(ruta);
    return dirname(completa) === resolve(carpetaCapturas) ? completa : null;
  }

  return {
    contextoComentario: (tipo, pantalla) => contextoDe(tipo, pantalla),

    async revisarComentario(escrito) {
      const firma = firmaComentario(escrito);
      porMandar.delete(firma);
      const tipo = escrito.tipo === 'error' ? 'error' : 'sugerencia';
      // Desde aquí ya no cambia: la bitácora sigue, y la persona ve la de este momento.
      const contexto = await contextoDe(tipo, escrito.pantalla, escrito.fijo);
      const armado = conDiagnostico(escrito) ? await piezas.armarDiagnostico('comentario') : null;
      const pedido: CommentRequest = {
        tipo,
        texto: escrito.texto,
        captura: suCaptura(escrito.captura),
        contexto,
        ...(armado && { diagnostico: armado.diagnostico }),
      };
      const revisado = await piezas.revisar(pedido);
      if (!revisado.ok) return revisado;
      const { texto, diagnostico, quitados } = revisado;
      const captura = revisado.captura ? pedido.captura : null;
      porMandar.set(firma, {
        tipo,
        texto,
        captura,
        contexto: revisado.contexto,
        ...(diagnostico && { diagnostico }),
      });
      return {
        ok: true,
        previa: {
          tipo,
          texto,
          filas: filas(revisado.contexto),
          quitados: seQuito(quitados),
          captura: captura && (await comoSeVe(captura)),
          diagnostico:
            armado && diagnostico
              ? piezas.verDiagnostico({ ...armado, diagnostico, revisor: true })
              : null,
        },
      };
    },

    async enviarComentario(escrito) {
      const firma = firmaComentario(escrito);
      const pedido = porMandar.get(firma);
      if (!pedido) return { ok: false, texto: 'Primero revisa lo que se va a mandar.' };
      porMandar.delete(firma);
      const { tipo } = pedido;
      const envio = await piezas.enviar({
        tipo: 'comentario',
        comentario: tipo,
        pedido: { ...pedido },
      });
      const espera = envio.estado === 'esperando';
      return resultado(envio, tipo, espera && (await esLaNube(piezas.red)));
    },

    comentariosMandados: () =>
      readFile(piezas.archivoDeMandados(), 'utf8').then(mandados, () => []),
  };
}
