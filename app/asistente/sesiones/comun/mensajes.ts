// Lo que se le escribe a una sesión: mensajes de la persona e interrupciones.

export interface BloqueTexto {
  type: 'text';
  text: string;
}

export interface BloqueImagen {
  type: 'image';
  source: { type: 'base64'; media_type: string; data: string };
}

/** Un texto solo, o un texto con sus fotos. */
export type Contenido = string | readonly (BloqueTexto | BloqueImagen)[];

/** El texto de un mensaje, sin sus fotos. */
export const textoDe = (contenido: Contenido): string =>
  typeof contenido === 'string'
    ? contenido
    : contenido.flatMap(b => (b.type === 'text' ? [b.text] : [])).join('\n\n');

const ESCRIBIO = 'La persona escribió: ';

/** Lo que empieza con «/» lo toma como un comando suyo, y lo contesta él en lugar del asistente. */
const sinComando = (texto: string): string =>
  /^\s*\//.test(texto) ? `${ESCRIBIO}${texto.trimStart()}` : texto;

/** Lo que dijo la persona, como lo escribió. */
export const comoLoEscribio = (texto: string): string =>
  texto.startsWith(`${ESCRIBIO}/`) ? texto.slice(ESCRIBIO.length) : texto;

const comoMensaje = (contenido: Contenido): Contenido =>
  typeof contenido === 'string'
    ? sinComando(contenido)
    : contenido.map(b => (b.type === 'text' ? { ...b, text: sinComando(b.text) } : b));

/** Con `ahora`, el asistente deja lo que hace y lo lee de inmediato. */
export const mensajeUsuario = (contenido: Contenido, ahora = false) => ({
  type: 'user',
  message: { role: 'user', content: comoMensaje(contenido) },
  parent_tool_use_id: null,
  // Sin origen, Claude Code no sabe que lo escribió una persona.
  origin: { kind: 'human' },
  ...(ahora && { priority: 'now' }),
});

const peticion = (subtype: string) => (id: string) => ({
  type: 'control_request',
  request_id: id,
  request: { subtype },
});
export const interrupcion = peticion('interrupt');
/** No cambia nada: sólo para que conteste. */
export const siOye = peticion('mcp_status');
