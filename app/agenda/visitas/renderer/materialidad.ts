// La materialidad que recomienda el asistente, arriba del panel hasta que se decida.
import { armarAviso } from '../../../cimientos/panel/renderer/avisos.ts';
import type { Pintor } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';

const AVISO = 'aviso-materialidad';
let partes: { texto: HTMLElement; nota: HTMLElement } | undefined;

const conPunto = (frase: string) => frase.replace(/[.\s]*$/, '.');

export const pintores: readonly Pintor[] = [
  {
    de: ['pendientes'],
    pintar({ pendientes }) {
      const materialidad = pendientes?.recomendada ?? null;
      ponerOculto($(`#${AVISO}`)!, !materialidad);
      if (!materialidad) return;
      if (!partes) {
        partes = { texto: nodo('p'), nota: nodo('p', 'nota') };
        const titulo = 'La materialidad, por decidir';
        armarAviso(AVISO, 'materialidad', titulo, partes.texto, partes.nota);
      }
      const { texto, base } = materialidad;
      ponerTexto(partes.texto, `La materialidad que recomienda el asistente: ${conPunto(texto)}`);
      const porque = base ? `${conPunto(base)} ` : '';
      ponerTexto(partes.nota, `${porque}Falta que la decidas en el chat.`);
    },
  },
];
