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

/** Con `ahora`, el asistente lo lee de inmediato, en el mismo turno. */
export const mensajeUsuario = (contenido: Contenido, ahora = false) => ({
  type: 'user',
  message: { role: 'user', content: contenido },
  parent_tool_use_id: null,
  // Sin origen, Claude Code no sabe que lo escribió una persona.
  origin: { kind: 'human' },
  ...(ahora && { priority: 'now' }),
});

export const interrupcion = (id: string) => ({
  type: 'control_request',
  request_id: id,
  request: { subtype: 'interrupt' },
});
