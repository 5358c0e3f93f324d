// Lo que el asistente avisa cuando una respuesta choca con lo que comprobó.

import { enLinea } from '../../../asistente/chat/renderer/texto/linea.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { sinDespacho } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { soyYo } from '../../../cimientos/panel/renderer/en_esta.ts';
import { con, nodo, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import { citado } from '../../../cimientos/texto/comun/comillas.ts';
import { sinPunto } from '../../../cimientos/texto/comun/frases.ts';
import { NADIE_LO_AUTORIZA, quienDecide } from '../../correcciones/comun/quien.ts';
import { decideSiInsiste } from '../comun/le_toca.ts';
import type { AvisoDePendiente, Pendiente } from '../comun/panel.ts';

const CON_QUE =
  'Entra sólo con un fundamento que se pueda revisar: un documento o la norma con su párrafo.';

const sinEl = (p: Pendiente) =>
  `Sin él${sinDespacho() ? ` ${NADIE_LO_AUTORIZA}` : `, lo decide ${quienDecide(decideSiInsiste(p))}`}.`;

export function avisoDe(aviso: AvisoDePendiente, p: Pendiente): HTMLElement {
  const { texto, fuente, cita, respuesta, quien } = aviso;
  const deOtra = !soyYo(quien);
  const de = [fuente && `Fuente: ${sinPunto(fuente)}.`, cita && `(${cita})`]
    .filter(Boolean)
    .join(' ');
  return con(
    nodo('div', 'aviso-hoja'),
    nodo(
      'strong',
      '',
      `Antes de cerrarlo: ${deOtra ? 'la' : 'tu'} respuesta choca con lo que se comprobó`,
    ),
    con(nodo('p', 'nota'), ...enLinea(texto), de && ` ${de}`),
    respuesta &&
      con(
        nodo('p', 'nota'),
        deOtra ? 'La respuesta: ' : 'Tu respuesta: ',
        talCual(`${citado(respuesta)}${quien && ` (${quien})`}`),
      ),
    !yaCerrada() &&
      nodo(
        'p',
        'nota',
        `${CON_QUE} ${p.recomendacion ? 'O quédate con lo que recomienda el asistente.' : sinEl(p)}`,
      ),
  );
}
