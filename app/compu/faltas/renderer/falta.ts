// Una cosa que le falta a la compu: qué pasa, qué hacer y, si se puede desde aquí, su botón.

import { botonesJuntos } from '../../../cimientos/piezas/renderer/comunes.ts';
import { adorno, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { noSePudo, preguntaEn } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { ComputerFault } from '../comun/revision.ts';

/**
 * The question takes the place of the buttons inside `textos`. `botones` is named in its own click
 * handler, which is fine because that runs only after the assignment.
 */
function botonDeAccion({ accion }: ComputerFault, textos: HTMLElement): HTMLElement | null {
  if (!accion) return null;
  const { texto, pregunta, detalle, boton: si } = accion;
  const botones = botonesJuntos(
    'bloque-botones',
    boton('boton-vidrio', texto, () =>
      preguntaEn(
        textos,
        { pregunta, texto: detalle, boton: si },
        async () => {
          const hecho = await varemo.moverAAplicaciones();
          // An answer without `ok` is thrown so that the question can report it, with its own
          // error text or "No se movió." if that is empty.
          if (!('ok' in hecho)) throw noSePudo(hecho.error || 'No se movió.');
        },
        { reemplaza: botones },
      ),
    ),
  );
  return botones;
}

export function nodoFalta(
  falta: ComputerFault,
  { sinTitulo = false, sinBoton = false } = {},
): HTMLElement {
  const { titulo, texto, haz, boton: arreglo, bloquea } = falta;
  const textos = con(
    nodo('div', 'compu-textos'),
    !sinTitulo && nodo('h2', '', titulo),
    nodo('p', 'nota', texto),
    haz.length > 0 && con(nodo('ul', 'nota'), ...haz.map(paso => nodo('li', '', paso))),
  );
  // Added in a second step because botonDeAccion needs `textos` to exist already. `sinBoton`
  // leaves out only the link button; the action's button appears whenever the fault has an action.
  con(
    textos,
    arreglo &&
      !sinBoton &&
      botonesJuntos(
        'bloque-botones',
        boton('boton-vidrio', arreglo.texto, () => varemo.abrirLigaCompu(arreglo.liga)),
      ),
    botonDeAccion(falta, textos),
  );
  return con(nodo('li', bloquea ? 'compu-falta bloquea' : 'compu-falta'), adorno('punto'), textos);
}
