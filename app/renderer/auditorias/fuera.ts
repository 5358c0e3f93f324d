// El aviso de las carpetas que el equipo no ve, con cómo elegirlas otra vez.
import { avisoFuera, type CarpetaFuera } from '../../comun/auditorias/panel.ts';
import { armarAviso } from '../panel/avisos.ts';
import type { Pintor } from '../panel/visor.ts';
import { dejarAviso } from '../piezas/botones/globo.ts';
import { ponerOculto, ponerTexto } from '../piezas/comunes.ts';
import { $, boton, nodo } from '../piezas/nodo.ts';
import { cabezaAviso } from '../piezas/senales/pastillas.ts';
import { varemo } from '../puente.ts';

const AVISO = 'aviso-fuera';
const texto = nodo('p');
const botones = nodo('div', 'aviso-botones');

function botonDe({ rol }: CarpetaFuera, rotulo: string): HTMLButtonElement {
  const suyo = boton('boton-vidrio', rotulo, async () => {
    const como = await varemo.reelegirCarpeta(rol);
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
