// El aviso de las carpetas que el equipo no ve, con cómo elegirlas otra vez.

import { armarAviso } from '../../../cimientos/panel/renderer/avisos.ts';
import { laQueSeVe } from '../../../cimientos/panel/renderer/en_esta.ts';
import type { Pintor } from '../../../cimientos/panel/renderer/visor.ts';
import { dejarAviso } from '../../../cimientos/piezas/renderer/botones/globo.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { cabezaAviso } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { avisoFuera, type CarpetaFuera } from '../comun/panel.ts';

const AVISO = 'aviso-fuera';
const texto = nodo('p');
const botones = nodo('div', 'aviso-botones');

function botonDe({ rol }: CarpetaFuera, rotulo: string): HTMLButtonElement {
  const suyo = boton('boton-vidrio', rotulo, async () => {
    const como = await varemo.reelegirCarpeta(rol, laQueSeVe());
    if ('error' in como) dejarAviso(suyo, { estado: como.error });
  });
  return suyo;
}

export const pintores: readonly Pintor[] = [
  {
    de: ['fuera'],
    pintar({ fuera }) {
      const aviso = $(`#${AVISO}`)!;
      ponerOculto(aviso, !fuera);
      if (!fuera) return;
      const dice = avisoFuera(fuera);
      if (!aviso.firstChild) armarAviso(AVISO, 'equipo', dice.titulo, texto, botones);
      cabezaAviso(AVISO, { titulo: dice.titulo });
      ponerTexto(texto, dice.texto);
      botones.replaceChildren(...fuera.map((una, i) => botonDe(una, dice.botones[i]!)));
    },
  },
];
