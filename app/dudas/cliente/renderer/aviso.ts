// El correo de la semana, arriba del panel: para quien no lo tiene en «Lo que espera de ti», porque lo manda alguien más.

import { textoDelCorreo } from '../../../agenda/teespera/comun/teespera.ts';
import { armarAviso } from '../../../cimientos/panel/renderer/avisos.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { auxiliarEnEquipo } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { irAlCorreo } from '../../../cimientos/panel/renderer/ir.ts';
import type { Pintor } from '../../../cimientos/panel/renderer/visor.ts';
import {
  botonesJuntos,
  ponerOculto,
  ponerTexto,
} from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { cabezaAviso } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { correoPorMandar } from '../comun/ver.ts';

const AVISO = 'aviso-correo';
const TITULO = 'El correo de esta semana';
let texto: HTMLElement | undefined;

export const pintores: readonly Pintor[] = [
  {
    de: ['pedidoAlCliente', 'correcciones', 'equipo'],
    pintar({ pedidoAlCliente }) {
      const correo = soloVer || auxiliarEnEquipo() ? correoPorMandar(pedidoAlCliente) : null;
      ponerOculto($(`#${AVISO}`)!, !correo);
      if (!correo) return;
      if (!texto) {
        texto = nodo('p');
        const ver = boton('boton-vidrio ver', 'Verlo', irAlCorreo);
        armarAviso(AVISO, 'sobre', TITULO, texto, botonesJuntos('aviso-botones', ver));
      }
      const { total, vencidas } = correo;
      ponerTexto(texto, textoDelCorreo(correo, true));
      const cuantas = vencidas
        ? { tono: 'rojo', texto: `${vencidas} ${vencidas === 1 ? 'vencida' : 'vencidas'}` }
        : { tono: '', texto: `${total} ${total === 1 ? 'cosa' : 'cosas'}` };
      cabezaAviso(AVISO, { titulo: TITULO, pastillas: [cuantas] });
    },
  },
];
