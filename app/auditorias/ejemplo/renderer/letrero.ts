// El letrero de la auditoría de ejemplo, arriba del panel: qué es, volver a empezar y quitarla.

import { alPintarVisor, type Pintor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { botonesJuntos, ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { svg } from '../../../cimientos/piezas/renderer/iconos/iconos.ts';
import { $, adorno, boton, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { preguntaEn } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { LETRERO } from '../comun/panel.ts';
import { pedirlo } from './ofertas.ts';

/**
 * Puts the question inside the banner in place of its buttons. The answer runs through `pedirlo`,
 * which throws when the request is refused, so the question stays with the reason.
 */
function preguntar(cual: 'otraVez' | 'quitar', botones: HTMLElement): void {
  const suyo = visor?.ejemplo;
  if (!suyo) return;
  const pedir = cual === 'otraVez' ? varemo.ejemploOtraVez : varemo.quitarEjemplo;
  const alSi = () => pedirlo(pedir, 'No se pudo; intenta otra vez.');
  const letrero = $('#letrero-ejemplo')!;
  // Reads `visor` again instead of `suyo`: the example may have gone while the question was open,
  // and then the banner must hide once it closes.
  const alCerrar = () => ponerOculto(letrero, !visor?.ejemplo);
  preguntaEn(letrero, suyo.preguntas[cual], alSi, { reemplaza: botones, alCerrar });
}

function armar(letrero: HTMLElement, textos: typeof LETRERO): void {
  const titulo = nodo('h2', '', textos.letreroTitulo);
  titulo.id = 'ejemplo-titulo';
  letrero.setAttribute('aria-labelledby', titulo.id);
  const simbolo = adorno('aviso-simbolo icono-solo-ver');
  simbolo.innerHTML = svg('ojo');
  const texto = nodo('p', 'nota', textos.letrero);
  texto.id = 'ejemplo-texto';
  const como = comoFunciona(textos.como);
  como.classList.add('ejemplo-como');
  // The callbacks name `botones` before it has a value; that holds because they run on a click,
  // when the constant is already set.
  const botones = botonesJuntos(
    'bloque-botones',
    boton('boton-vidrio', textos.otraVez, () => preguntar('otraVez', botones)),
    boton('boton-vidrio peligro', textos.quitar, () => preguntar('quitar', botones)),
  );
  botones.id = 'ejemplo-botones';
  letrero.replaceChildren(simbolo, titulo, texto, como, botones);
}

export const pintores: readonly Pintor[] = [
  {
    de: ['ejemplo'],
    pintar({ ejemplo }) {
      const letrero = $('#letrero-ejemplo')!;
      // Built just once, while it is empty. Later paints only show or hide it, so they do not wipe
      // out a question that is open inside.
      if (ejemplo && letrero.childElementCount === 0) armar(letrero, ejemplo);
      ponerOculto(letrero, !ejemplo);
    },
  },
];

alPintarVisor(ahora => {
  const letrero = $('#letrero-ejemplo');
  // Mientras se rehace no hay ninguna abierta: la pregunta sigue ahí, para decir si no se pudo.
  if (letrero && ahora === null) ponerOculto(letrero, !letrero.querySelector('.pregunta-quita'));
});
