import { recibirCambios, visor } from '../../../cimientos/panel/renderer/visor.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import type { AnswerSection, De, PastedAnswer } from '../comun/registros.ts';

type Como = Pick<AnswerSection, 'abierta'> & { deAntes?: PastedAnswer };

/** Ya está anotado: se ve así desde ahora, sin ofrecer otra vez lo mismo mientras el panel lo vuelve a leer. */
export function yaQuedo(trabajo: Trabajo, de: De, { abierta, deAntes }: Como): void {
  const respuestas = visor?.trabajo === trabajo ? visor.respuestas : null;
  if (!respuestas) return;
  const { antes, ...suya } = respuestas[de];
  // Si tardó en contestar, el panel ya lo pudo leer.
  if (deAntes && antes.some(una => una.id === deAntes.id)) return;
  const nueva = { ...suya, abierta, antes: deAntes ? [deAntes, ...antes] : antes };
  recibirCambios({ trabajo, respuestas: { ...respuestas, [de]: nueva } });
}
