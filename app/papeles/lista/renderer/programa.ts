// El aviso de que en el programa de trabajo no se puede anotar: alguien lo tiene en Excel, o no abre.
import { armarAviso } from '../../../cimientos/panel/renderer/avisos.ts';
import type { Pintor } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { cabezaAviso } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import type { EstadoDelPrograma } from '../comun/panel.ts';

const AVISO = 'aviso-programa';
/**
 * Stays undefined until the first time there is something to say. Being set is also the mark that
 * the notice has been built, so later paints rewrite this same paragraph.
 */
let texto: HTMLElement | undefined;

function loQueDice({
  estado,
  por_anotar,
}: EstadoDelPrograma): [titulo: string, texto: string] | null {
  // A file that doesn't open is answered first and needs no count, so por_anotar is not looked at
  // here.
  if (estado === 'no_abre')
    return [
      'El programa de trabajo no se actualiza',
      'Su archivo de Excel está dañado o tiene contraseña. Ábrelo, quítale la contraseña y guárdalo. Si no abre, cámbiale el nombre y pídele al asistente que arme otro.',
    ];
  if (estado !== 'abierto') return null;
  // A missing, null or non-numeric count becomes 0, and then the text gives no figure. With 1 it
  // says “hay 1 renglón por anotar”, with 4 “hay 4 renglones por anotar”.
  const n = Number(por_anotar) || 0;
  const hay = n === 1 ? 'hay 1 renglón' : `hay ${n} renglones`;
  // Si ni leerlo se pudo, no se sabe cuántos son.
  const porque =
    n > 0
      ? `${hay} por anotar. En cuanto lo cierres, se anotan solos.`
      : 'en cuanto lo cierres, se pone al día solo.';
  return ['Cierra el programa en Excel', `Cierra el programa de trabajo en Excel: ${porque}`];
}

export const pintores: readonly Pintor[] = [
  {
    de: ['programa'],
    pintar({ programa }) {
      const dicho = programa && loQueDice(programa);
      // Hiding comes before the early return, so a notice shown by an earlier paint goes away once
      // loQueDice has nothing to say.
      ponerOculto($(`#${AVISO}`)!, !dicho);
      if (!dicho) return;
      const [titulo, dice] = dicho;
      // armarAviso runs a single time. The title and the text are set again below on each paint
      // with something to say, because the state can go from “abierto” to “no_abre” while the
      // notice is up.
      if (!texto) {
        texto = nodo('p');
        armarAviso(AVISO, 'programa', titulo, texto);
      }
      cabezaAviso(AVISO, { titulo });
      ponerTexto(texto, dice);
    },
  },
];
