// Los comentarios que esperaban la conexión y la nube no quiso: se guardan hasta que quien los escribió los
// tiene otra vez en su hoja.
import { join } from 'node:path';
import type { DevolverComentario } from '../../../cimientos/nube/principal/mandar.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { crearCuaderno } from '../../../cimientos/nucleo/principal/cuaderno.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { resultado } from '../comun/palabras.ts';
import type { comentarios as tabla } from '../comun/puente.ts';
import type { ComentarioDevuelto } from '../comun/registros.ts';

/**
 * Keeps refused comments in one JSON notebook under datos. devolver turns the send result into a
 * reason and stores it with the text, comentarioDevuelto shows the first entry without removing
 * it, and recogerComentario deletes by id, which lets the next one through.
 */
type Contesta = Pick<Respuestas<typeof tabla>, 'comentarioDevuelto' | 'recogerComentario'>;

const esUno = (uno: unknown): uno is ComentarioDevuelto =>
  esRegistro(uno) &&
  typeof uno.id === 'string' &&
  typeof uno.texto === 'string' &&
  esRegistro(uno.porque);

export function crearDevueltos(datos: string): {
  devolver: DevolverComentario;
  respuestas: Contesta;
} {
  // Content that isn't a list reads as empty, and entries failing esUno are dropped one by one.
  const cuaderno = crearCuaderno<ComentarioDevuelto[]>(
    join(datos, 'comentarios_devueltos.json'),
    leido => (Array.isArray(leido) ? leido.filter(esUno) : []),
    { modo: 0o600 },
  );
  return {
    async devolver({ id, comentario, pedido }, envio) {
      const porque = resultado(envio, comentario);
      if (porque.ok || typeof pedido.texto !== 'string') return;
      const { texto } = pedido;
      // Removing the same id first makes a repeated return replace its entry: a, b and b again
      // leave a, b.
      await cuaderno.cambiar(antes => [
        ...antes.filter(uno => uno.id !== id),
        { id, texto, porque },
      ]);
    },
    respuestas: {
      comentarioDevuelto: async () => (await cuaderno.leer())[0] ?? null,
      async recogerComentario(id) {
        await cuaderno.cambiar(antes => antes.filter(uno => uno.id !== id));
      },
    },
  };
}
