// Lo que la página pide para escribirle a Varemo.
import { avisa, pide } from '../../../cimientos/puente/comun/tabla.ts';
import type {
  BotonFijo,
  BotonVisto,
  ComentarioDevuelto,
  ComentarioEscrito,
  ComentarioMandado,
  Contexto,
  ImagenGuardada,
  ResultadoDeComentario,
  RevisionDeComentario,
  TipoDeComentario,
  Zona,
} from './registros.ts';

export const comentarios = {
  /** La ventana como se ve, con lo que podría ser de un cliente hecho cuadros. */
  capturaComentario:
    pide<(pedida: { zonas: Zona[]; ancho: number }) => ImagenGuardada>('comentario:captura'),
  /** Ya se tomó: la página puede cambiar, aunque todavía no esté lista. */
  alTomarCaptura: avisa('comentario:tomada'),
  pegarCaptura: pide<() => ImagenGuardada>('comentario:pegar'),
  elegirCaptura: pide<() => ImagenGuardada>('comentario:elegir'),
  capturaDeArchivo: pide<(ruta: string) => ImagenGuardada>('comentario:archivo'),
  botonFijo: pide<(boton: BotonVisto) => BotonFijo>('comentario:boton-fijo', { callada: true }),
  contextoComentario: pide<(tipo: TipoDeComentario, pantalla: string) => Contexto>(
    'comentario:contexto',
    { callada: true },
  ),
  revisarComentario: pide<(escrito: ComentarioEscrito) => RevisionDeComentario>(
    'comentario:revisar',
    { callada: true },
  ),
  enviarComentario:
    pide<(escrito: ComentarioEscrito) => ResultadoDeComentario>('comentario:enviar'),
  /** El primero que la nube no quiso, si hay; sigue guardado hasta que se recoge. */
  comentarioDevuelto: pide<() => ComentarioDevuelto | null>('comentario:devuelto', {
    callada: true,
  }),
  recogerComentario: pide<(id: string) => void>('comentario:recoger', { callada: true }),
  comentariosMandados: pide<() => ComentarioMandado[]>('comentario:mandados', { callada: true }),
};
