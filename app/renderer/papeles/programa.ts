// El programa de trabajo: su botón en la cabeza del panel, y el aviso mientras alguien lo tiene en Excel.
import { armarAviso } from '../panel/avisos.ts';
import type { Pintor } from '../panel/visor.ts';
import { ponerOculto, ponerTexto } from '../piezas/comunes.ts';
import { $, nodo } from '../piezas/nodo.ts';

const AVISO = 'aviso-programa';
let texto: HTMLElement | undefined;

export const pintores: readonly Pintor[] = [
  {
    de: ['programaLibro'],
    pintar: ({ programaLibro }) => ponerOculto($('#ver-programa')!, !programaLibro),
  },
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
      ponerTexto(
        texto,
        `Cierra el programa de trabajo en Excel: ${hay} por anotar. En cuanto lo cierres, se anotan solos.`,
      );
    },
  },
];
