// El correo de la semana, arriba del panel: para quien no lo tiene en «Lo que espera de ti», porque lo manda alguien más.

import { textoDelCorreo } from '../../../agenda/teespera/comun/teespera.ts';
import { armarAviso } from '../../../cimientos/panel/renderer/avisos.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { auxiliarEnEquipo } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { irAlCorreo } from '../../../cimientos/panel/renderer/ir.ts';
import { type Pintor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import {
  botonesJuntos,
  ponerOculto,
  ponerTexto,
} from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { cabezaAviso } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { llevarA } from '../../../cimientos/piezas/renderer/teclado/llevar.ts';
import { correoPorMandar } from '../comun/ver.ts';

const AVISO = 'aviso-correo';
const TITULO = 'El correo de esta semana';
let texto: HTMLElement | undefined;

/** Lo que contestó el cliente se pegó en esta compu, y nadie lo ha confirmado. */
const faltaConfirmar = (): boolean => Boolean(visor?.respuestas?.cliente.abierta);

/** Al correo de la semana o, si falta confirmar lo que contestó, a eso. */
export function irALoDelCliente(): void {
  irAlCorreo();
  if (faltaConfirmar()) llevarA($('#respuesta-cliente'));
}

export const pintores: readonly Pintor[] = [
  {
    de: ['pedidoAlCliente', 'respuestas', 'correcciones', 'equipo'],
    pintar({ pedidoAlCliente }) {
      const suyo = soloVer || auxiliarEnEquipo();
      const correo = suyo ? correoPorMandar(pedidoAlCliente, faltaConfirmar()) : null;
      ponerOculto($(`#${AVISO}`)!, !correo);
      if (!correo) return;
      if (!texto) {
        texto = nodo('p');
        const ver = boton('boton-vidrio ver', 'Verlo', irALoDelCliente);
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
