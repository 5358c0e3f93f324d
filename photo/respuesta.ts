// Una plática inventada en el chat, para ver cómo se lee una respuesta y lo que se copia de ella.
import { comoSeLee } from '../app/asistente/chat/comun/bloques.ts';
import { paraCopiar } from '../app/asistente/chat/comun/copiar.ts';
import { platicaNueva } from './ejemplos.ts';
import type { Corrida } from './escena.ts';

/** La última respuesta del asistente. */
export const ULTIMA = `[...document.querySelectorAll('#mensajes .burbuja.suya')].at(-1)`;

/** Una plática nueva con esas respuestas, vista por su final. */
export async function platicar(
  { js }: Pick<Corrida, 'js'>,
  pregunta: string,
  ...respuestas: string[]
): Promise<void> {
  await platicaNueva(js);
  await js(
    (dice, contesta) => {
      document.getElementById('saludo')!.hidden = true;
      window.agregar('tuya', dice);
      for (const texto of contesta) window.respuesta(texto);
      const mensajes = document.getElementById('mensajes')!;
      mensajes.scrollTop = mensajes.scrollHeight;
    },
    pregunta,
    respuestas,
  );
}

/** Lo que deja en el portapapeles: lo mismo que se ve, con las comillas que se ven. */
export const copiaDe = (respuesta: string) => paraCopiar(comoSeLee(respuesta));
