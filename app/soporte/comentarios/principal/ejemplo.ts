// Lo que se contesta de un comentario mientras la aplicación se fotografía: nada sale de la compu.
import type { Comentario } from '../../../cimientos/nube/principal/por_mandar.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { porQuitar, sinRevisor } from '../comun/palabras.ts';
import type { comentarios as tabla } from '../comun/puente.ts';
import type { CommentRequest } from '../comun/registros.ts';
import { crearComentar, type PiezasDeComentar } from './comentar.ts';

/** Lo que una escena puede cambiar o leer. */
export const foto = {
  /** Esta compu no puede correr lo que revisa. */
  sinRevisor: false,
  /** El último que se habría mandado. */
  mandado: null as CommentRequest | null,
};

const DE_UN_CLIENTE = 'Empresa Prueba';
const HALLADO = [
  { que: DE_UN_CLIENTE, donde: 'texto', porque: 'es el nombre de un cliente' },
  { que: '$1,234,567.89', donde: 'captura', porque: 'parece una cifra de un cliente' },
] as const;

type Ejemplo = Omit<
  Respuestas<typeof tabla>,
  'capturaComentario' | 'capturaDeArchivo' | 'pegarCaptura' | 'botonFijo' | 'contextoComentario'
>;

/** Las imágenes, los nombres fijos y lo que agrega la aplicación son los de verdad. */
export function crearEjemplo(piezas: Omit<PiezasDeComentar, 'revisar' | 'enviar'>): Ejemplo {
  const { revisarComentario, enviarComentario } = crearComentar({
    ...piezas,
    async revisar({ tipo, texto, captura, contexto, diagnostico }) {
      if (foto.sinRevisor) return sinRevisor(true);
      if (texto.includes(DE_UN_CLIENTE)) return porQuitar(HALLADO, false);
      const { ultimo } = contexto;
      return {
        ok: true,
        texto: texto.trim(),
        captura: captura !== null,
        quitados: tipo === 'error' ? 1 : 0,
        contexto: { ...contexto, ...(ultimo && { ultimo: ultimo.slice(-3) }) },
        ...(diagnostico && { diagnostico }),
      };
    },
    async enviar({ pedido }) {
      foto.mandado = pedido as Comentario['pedido'] & CommentRequest;
      return { estado: 'recibido', folio: 'C-012' };
    },
  });
  return {
    revisarComentario,
    enviarComentario,
    elegirCaptura: () => ({ cancelado: true }),
    comentarioDevuelto: () => null,
    recogerComentario() {},
    comentariosMandados: () => [
      {
        id: 'C-20261005-094512',
        folio: 'C-011',
        fecha: '2026-10-05T09:45:12',
        tipo: 'sugerencia',
        texto: 'Que el chat se pueda exportar a Word.',
      },
    ],
  };
}
