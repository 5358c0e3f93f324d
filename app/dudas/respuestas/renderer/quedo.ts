import { verYa } from '../../../cimientos/panel/renderer/visor.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import type { AnswerSection, De, PastedAnswer } from '../comun/registros.ts';

type Como = Pick<AnswerSection, 'abierta'> & { deAntes?: PastedAnswer };

/** Ya está anotado en lo que contestó el cliente, o el equipo. */
export const yaQuedo = (trabajo: Trabajo, de: De, { abierta, deAntes }: Como): void =>
  verYa(trabajo, 'respuestas', respuestas => {
    const { antes, ...suya } = respuestas[de];
    // Si tardó en contestar, el panel ya lo pudo leer.
    if (deAntes && antes.some(una => una.id === deAntes.id)) return respuestas;
    const nueva = { ...suya, abierta, antes: deAntes ? [deAntes, ...antes] : antes };
    return { ...respuestas, [de]: nueva };
  });
