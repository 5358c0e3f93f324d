// Lo que se contesta o se pide con palabras a otra compu: se escribe ahí mismo, en lugar de los botones. Lo que no se manda
// sigue ahí al volver, aunque mientras se vea otra auditoría o se cierre la aplicación.

import { laQueSeVe } from '../../../cimientos/panel/renderer/en_esta.ts';
import { llaveDe } from '../../../cimientos/piezas/comun/borradores.ts';
import { preguntaConCaja } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import type { ActionQuestion } from '../../../cimientos/preguntas/comun/registros.ts';
import { type DeOtraCompu, responderDeEquipo } from './responder.ts';

const LARGO = 2000;

interface Escrito extends ActionQuestion {
  /** Lo que se lee dentro de la caja vacía. */
  campo: string;
  falta: (escrito: string) => string | null;
}

export const llaveDeEscrito = ({ llave }: { llave: string }, eleccion: string): string | null =>
  llaveDe('de-equipo', laQueSeVe(), llave, eleccion);

export function contestarConPalabras(
  x: DeOtraCompu & { llave: string },
  eleccion: string,
  q: Escrito,
  botones: HTMLElement,
  alCerrar?: () => void,
): void {
  const trabajo = laQueSeVe();
  preguntaConCaja(
    botones.parentElement,
    llaveDeEscrito(x, eleccion),
    { ...q, alto: 2, largo: LARGO },
    texto => responderDeEquipo(x, { eleccion, texto }, trabajo),
    { reemplaza: botones, alCerrar },
  );
}
