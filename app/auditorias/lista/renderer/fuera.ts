// Los avisos de las carpetas que el equipo no ve y de las que no se encuentran, con cómo elegirlas otra vez.

import { paraDecirDespues } from '../../../asistente/chat/renderer/mensajes/despues.ts';
import type { Rol } from '../../../cimientos/nucleo/comun/alta.ts';
import { armarAviso } from '../../../cimientos/panel/renderer/avisos.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { laQueSeVe } from '../../../cimientos/panel/renderer/en_esta.ts';
import { type Pintor, verYa } from '../../../cimientos/panel/renderer/visor.ts';
import { aLaVista, dejarAviso } from '../../../cimientos/piezas/renderer/botones/globo.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { cabezaAviso } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { avisoFuera, avisoPerdidas } from '../comun/panel.ts';

interface Dice {
  titulo: string;
  texto: string;
  botones: readonly string[];
}

/** Elige otra vez esa carpeta; si no se pudo, se dice en el botón o, si ya no está a la vista, en el chat. */
export async function reelegirCon(suyo: HTMLButtonElement, rol: Rol) {
  const siYaSeFue = paraDecirDespues();
  const como = await varemo.reelegirCarpeta(rol, laQueSeVe());
  if ('error' in como) {
    if (aLaVista(suyo)) dejarAviso(suyo, { estado: como.error });
    else siYaSeFue(`“${suyo.textContent}”: ${como.error}`);
  }
  return como;
}

function botonDe(rol: Rol, rotulo: string): HTMLButtonElement {
  const suyo = boton('boton-vidrio', rotulo, async () => {
    const trabajo = laQueSeVe();
    const como = await reelegirCon(suyo, rol);
    if ('puede' in como && como.puede)
      verYa(trabajo, 'perdidas', todas => {
        const faltan = todas.filter(una => una.rol !== rol);
        return faltan.length > 0 ? faltan : null;
      });
  });
  return suyo;
}

/** Un aviso que dice qué carpetas y trae cómo elegir cada una. */
function avisoDe<C extends { rol: Rol }>(id: string, dicho: (cuales: readonly C[]) => Dice) {
  const texto = nodo('p');
  const botones = nodo('div', 'aviso-botones');
  let pintadas = '';
  return (cuales: readonly C[] | null | undefined): void => {
    const aviso = $(`#${id}`)!;
    ponerOculto(aviso, !cuales);
    const firma = JSON.stringify([laQueSeVe(), cuales]);
    // Lo que un botón ya dijo se queda mientras el aviso sea el mismo.
    if (!cuales || firma === pintadas) return;
    pintadas = firma;
    const dice = dicho(cuales);
    if (!aviso.firstChild) armarAviso(id, 'carpeta', dice.titulo, texto, botones);
    cabezaAviso(id, { titulo: dice.titulo });
    ponerTexto(texto, dice.texto);
    botones.replaceChildren(...cuales.map(({ rol }, i) => botonDe(rol, dice.botones[i]!)));
  };
}

const lasDeFuera = avisoDe('aviso-fuera', avisoFuera);
const lasPerdidas = avisoDe('aviso-perdidas', avisoPerdidas);

/** Las de un año cerrado ya no se eligen otra vez: al guardarlo, sus carpetas suelen cambiar de lugar. */
export const pintores: readonly Pintor[] = [
  {
    de: ['fuera', 'perdidas', 'avance', 'fechas'],
    pintar({ fuera, perdidas }) {
      // De la que no se encuentra no se pide que la muevan.
      const estan = fuera?.filter(({ rol }) => !perdidas?.some(una => una.rol === rol)) ?? [];
      lasDeFuera(yaCerrada() || estan.length === 0 ? null : estan);
      lasPerdidas(yaCerrada() ? null : perdidas);
    },
  },
];
