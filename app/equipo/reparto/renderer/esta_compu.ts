// «Esta compu»: lo que corre y espera en su fila, y si se queda prendida en la noche.
import type { Pill } from '../../../cimientos/piezas/comun/pastilla.ts';
import { dejarAviso } from '../../../cimientos/piezas/renderer/botones/globo.ts';
import {
  type Parte,
  parteHoja,
  resumenDeParte,
} from '../../../cimientos/piezas/renderer/hojas/partes.ts';
import { con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { TeamBoard } from '../comun/registros.ts';

const COMO =
  'Prendida en la noche, recibe más papeles en el reparto, porque sigue trabajando mientras nadie la usa.';

const enLaFila = (texto: string, pastilla: Pill) =>
  con(
    nodo('li', 'fila-lista'),
    con(nodo('div', 'renglon-titulo'), nodo('span', '', texto), pastillas([pastilla])),
  );

/**
 * Builds the part from one TeamBoard reading. The running and waiting counts are taken once here,
 * so afterwards only the night switch changes what the summary says. pintarEquipo can put this
 * same part back after a new reading, which is how an open part or a moved switch survives.
 */
export function estaCompu({ noche, estaCompu: fila }: TeamBoard): Parte {
  const casilla = nodo('input');
  casilla.type = 'checkbox';
  casilla.setAttribute('role', 'switch');
  casilla.checked = noche;
  // A missing row counts as 0 running and 0 waiting, and the list below is built only when the sum
  // is above 0. That is what makes the `fila!` there hold.
  const corren = fila?.corriendo.length ?? 0;
  const esperan = fila?.esperan.length ?? 0;
  const parte = parteHoja(
    'Esta compu',
    'compu',
    con(nodo('label', 'equipo-noche'), casilla, 'Esta compu se queda prendida en la noche'),
    fila && nodo('p', 'nota', fila.tope),
    fila?.version && nodo('p', 'nota equipo-version', fila.version),
    fila?.frena && nodo('p', 'aviso-hoja', fila.frena),
    corren + esperan > 0 &&
      con(
        nodo('ul', 'equipo-lista-fila'),
        ...fila!.corriendo.map(texto => enLaFila(texto, { texto: 'Corriendo', tono: 'azul' })),
        ...fila!.esperan.map(texto => enLaFila(texto, { texto: 'En fila', tono: 'espera' })),
      ),
    comoFunciona([COMO]),
  );
  // With 2 running and 1 waiting it gives “2 corriendo” and “1 en fila”, and the switch isn't
  // mentioned. Only when both are 0 does the summary fall back to the night state or “Sin papeles
  // ahora”.
  const resumir = () => {
    const nada = casilla.checked ? 'Prendida en la noche' : 'Sin papeles ahora';
    resumenDeParte(parte, [
      ...(corren > 0 ? [{ texto: `${corren} corriendo`, tono: 'azul' }] : []),
      ...(esperan > 0 ? [{ texto: `${esperan} en fila`, tono: 'espera' }] : []),
      ...(fila?.frena ? [{ texto: 'No arranca otro', tono: 'espera' }] : []),
      ...(corren + esperan === 0 ? [{ texto: nada }] : []),
    ]);
  };
  casilla.addEventListener('change', async () => {
    const queria = casilla.checked;
    resumir();
    // Si no se pudo guardar, se ve como sigue.
    const quedo = await varemo.nocheEquipo(queria).catch(() => null);
    // `??` keeps a saved `false` as an answer and only null, the failed call, goes back to the
    // opposite of what was asked. Setting `checked` from code fires no change event, so this
    // doesn't save again; the summary has to be redone by hand.
    casilla.checked = quedo ?? !queria;
    resumir();
    if (quedo === null) dejarAviso(casilla, { estado: 'No se pudo guardar; intenta otra vez.' });
  });
  resumir();
  return parte;
}
