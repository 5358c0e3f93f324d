// Cuánto de la semana de Claude se lleva preparar la auditoría: en su tarjeta y en la pregunta de antes.

import { ponerVecinosDelChat } from '../../../asistente/chat/renderer/vecinos.ts';
import { type Pintor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { vecinos } from '../../../cimientos/piezas/renderer/vecinos.ts';
import { llevaDeRevisar } from '../../../cimientos/preguntas/comun/costo.ts';
import { prepLleva } from '../comun/lleva.ts';

const lleva = () => prepLleva(visor?.prepGasto ?? null, vecinos.quedaDelLimite?.() ?? null);

export const pintores: readonly Pintor[] = [
  {
    de: ['prepGasto', 'avance'],
    pintar({ avance }) {
      const renglon = $('#preparar-lleva')!;
      const falta = (avance?.preparacion?.estado ?? 'pendiente') === 'pendiente';
      ponerOculto(renglon, !falta);
      if (falta) ponerTexto(renglon, lleva());
    },
  },
];

export const iniciarLoQueLleva = (): void =>
  ponerVecinosDelChat({
    loQueLleva(clave) {
      if (clave === 'preparar') return lleva();
      return clave === 'revisar' ? llevaDeRevisar(visor?.rutinaGasto) : null;
    },
  });
