// Copiar desde la página: el texto y su formato entran juntos al portapapeles del sistema.
import type { Portapapeles } from '../../../../escritorio/tipos.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { chat } from '../comun/puente.ts';

export const crearPortapapeles = (
  portapapeles: Pick<Portapapeles, 'escribir'>,
): Respuestas<typeof chat> => ({
  async escribirPortapapeles(copia) {
    const { texto, html = '' } = Object(copia);
    if (typeof texto !== 'string' || typeof html !== 'string') return false;
    return portapapeles.escribir({ texto, ...(html && { html }) }).then(
      () => true,
      () => false,
    );
  },
});
