// Lo que dice la hoja según lo que la persona quiera contar.
import type { TipoDeComentario } from './registros.ts';

export interface TextosDeComentario {
  titulo: string;
  /** Lo que nombra a la caja para quien no la ve. */
  etiqueta: string;
  lugar: string;
  ayuda: string;
  sinTexto: string;
  mandar: string;
}

export const COMENTARIO: Readonly<Record<TipoDeComentario, TextosDeComentario>> = {
  error: {
    titulo: 'Reportar un error',
    etiqueta: 'Qué pasó',
    lugar: 'Qué hacías y qué pasó…',
    ayuda:
      'Cuéntanos qué hacías y qué pasó. La app agrega sola la pantalla, la versión, el sistema y lo último que pasó. Nunca van datos de tus clientes.',
    sinTexto: 'Escribe qué pasó.',
    mandar: 'Mandar el reporte',
  },
  sugerencia: {
    titulo: 'Enviar una sugerencia',
    etiqueta: 'Tu sugerencia',
    lugar: 'Qué le cambiarías o le agregarías a Varemo…',
    ayuda:
      'Cuéntanos qué le cambiarías o le agregarías a Varemo. Si se hace, lo verás en Configuración › Lo nuevo de Varemo con tu folio.',
    sinTexto: 'Escribe tu sugerencia.',
    mandar: 'Mandar la sugerencia',
  },
};
