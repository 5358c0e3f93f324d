// El programa de trabajo: su botón en la cabeza del panel, y el aviso mientras alguien lo tiene en Excel.
import { armarAviso } from '../../../cimientos/panel/renderer/avisos.ts';
import type { Pintor } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';

const AVISO = 'aviso-programa';
let texto: HTMLElement | undefined;

export const pintores: readonly Pintor[] = [
  {
    de: ['programa'],
    pintar({ programa }) {
      const abierto = programa?.estado === 'abierto';
      ponerOculto($(`#${AVISO}`)!, !abierto);
      if (!abierto) return;
      if (!texto) {
        texto = nodo('p');
        armarAviso(AVISO, 'programa', 'Cierra el programa en Excel', texto);
      }
      const n = Number(programa.por_anotar) || 0;
      const hay = n === 1 ? 'hay 1 renglón' : `hay ${n} renglones`;
      // Si ni leerlo se pudo, no se sabe cuántos son.
      const porque =
        n > 0
          ? `${hay} por anotar. En cuanto lo cierres, se anotan solos.`
          : 'en cuanto lo cierres, se pone al día solo.';
      ponerTexto(texto, `Cierra el programa de trabajo en Excel: ${porque}`);
    },
  },
];
