// Cuánto de la semana de Claude se lleva preparar la auditoría: en su tarjeta y en la pregunta de antes.
import { prepLleva } from '../../comun/fila/preparacion/lleva.ts';
import { llevaDeRevisar } from '../../comun/preguntas/costo.ts';
import { ponerVecinosDelChat } from '../chat/vecinos.ts';
import { type Pintor, visor } from '../panel/visor.ts';
import { ponerOculto, ponerTexto } from '../piezas/comunes.ts';
import { $ } from '../piezas/nodo.ts';
import { vecinos } from '../piezas/vecinos.ts';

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
