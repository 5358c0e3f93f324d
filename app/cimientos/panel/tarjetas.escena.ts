// Las tarjetas de arriba del panel, sin huecos en cada uno de sus anchos: «Avance» se acuesta cuando hay lugar, y
// «Ahora» va debajo, a todo lo ancho.

import { AVANCE_QUIETO, SIN_CORRER } from '../../../photo/ejemplo_panel.ts';
import { conElChatDe } from '../../../photo/escena.ts';
import { type Marco, recorrido } from '../../../photo/marco.ts';
import { resumen } from '../../equipo/comparacion/comun/estado.ts';
import type { ContraEquipo } from '../../equipo/comparacion/comun/panel.ts';
import type { Corrida } from './comun/avance.ts';

/**
 * Started 12 minutes before the module loads, so the elapsed time is the same in every run.
 */
const CORRE: Corrida = {
  id: 's-c',
  rubro: '500',
  papel: 'Arqueo de fondo fijo',
  ejercicio: '2026',
  estado: 'corriendo',
  inicio: new Date(Date.now() - 12 * 60_000).toISOString(),
  ultima: { texto: 'Revisando los vales del fondo' },
};

/**
 * The figures have to agree with each other: 2 compared are 1 equal plus 1 with differences, and
 * the paper still waiting is not counted among them. `resumen([])` fills in the remaining fields.
 */
const CONTRA: ContraEquipo = {
  texto: 'Comparado con el equipo: 2 papeles, 1 igual, 1 con diferencias',
  resumen: { ...resumen([]), comparados: 2, porRevisar: 1 },
  pastillas: [
    { texto: '1 igual', tono: 'ok' },
    { texto: '1 con diferencias', tono: 'warn' },
    { tono: '', texto: '1 espera al del equipo' },
  ],
  sinComparar: '',
  papeles: [],
};

/**
 * Measures inside the page and hands back plain numbers, flags and text, because DOM nodes can't
 * leave it. The helpers are declared inside for the same reason: the function runs there, not
 * here.
 */
const leer = ({ js }: Marco) =>
  js(() => {
    const $ = (cual: string) => document.querySelector<HTMLElement>(cual)!;
    const caja = (cual: string) => $(cual).getBoundingClientRect();
    const centro = ({ left, width }: DOMRect) => left + width / 2;
    // The names on the left follow the order of the selectors; moving one means moving the other.
    const [fila, avance, ahora, anillo, leyenda] = [
      '#visor-tarjetas',
      '.tarjeta-avance',
      '#tarjeta-ahora',
      '.avance-anillo',
      '#avance-leyenda',
    ].map(caja) as [DOMRect, DOMRect, DOMRect, DOMRect, DOMRect];
    // The three blocks that go beside the ring when the card lies down. In either shape they must
    // stay within the card, with 1 px to spare for rounding.
    const lado = ['#avance-leyenda', '#avance-equipo', '#avance-titulo'].map(caja);
    // `acostada` wants the three blocks starting to the right of the ring and the legend
    // overlapping it in height. `parada` wants the ring centred within 3 px and the legend below
    // it. A ring ending at 120 with a legend starting at 130 can be standing, but not lying down.
    return {
      panel: Math.round($('#visor').clientWidth),
      // Una debajo de la otra, cada una a todo lo ancho, y nada se sale.
      llenas:
        [avance, ahora].every(({ width }) => Math.abs(width - fila.width) <= 2) &&
        ahora.top >= avance.bottom &&
        $('.tarjeta-avance').scrollWidth <= $('.tarjeta-avance').clientWidth &&
        lado.every(({ right, bottom }) => right <= avance.right + 1 && bottom <= avance.bottom + 1),
      acostada:
        lado.every(({ left }) => left >= anillo.right) &&
        leyenda.top < anillo.bottom &&
        leyenda.bottom > anillo.top,
      parada: Math.abs(centro(anillo) - centro(avance)) <= 3 && leyenda.top >= anillo.bottom - 1,
      altos: [avance, ahora].map(({ height }) => Math.round(height)),
      // biome-ignore lint/performance/useDomNodeTextContent: se lee lo que la persona ve.
      dice: $('#tarjeta-ahora').innerText.replace(/\s+/g, ' ').trim(),
      vivo: $('#tarjeta-ahora').matches('.corriendo'),
    };
  });

export const tarjetas = recorrido({ nombre: 'tarjetas', etiqueta: 's' }, async marco => {
  const { js, dice, panel, revisa, foto } = marco;
  // Takes the width and state the panel should already be in; it changes neither, so the caller
  // prepares both first.
  const mira = async (ancho: 'ancho' | 'media' | 'angosto', que: 'quieto' | 'corriendo') => {
    const { llenas, acostada, parada, altos, ...visto } = await leer(marco);
    const [avance, ahora] = altos as [number, number];
    // Makes sure the panel really has the width being named, or the shape would be judged against
    // the wrong rule. The ranges overlap: 600 is good for both `ancho` and `media`, and 480 only
    // for `angosto`.
    const cabe = {
      ancho: visto.panel > 500,
      media: visto.panel > 481 && visto.panel < 800,
      angosto: visto.panel < 481,
    }[ancho];
    // Lying down is not enough: the card must also be at most 210 px tall, or there would be gaps.
    const forma = ancho === 'angosto' ? parada : acostada && avance <= 210;
    const suya =
      que === 'quieto'
        ? visto.dice.startsWith('Nada en curso') &&
          !visto.vivo &&
          (ancho !== 'ancho' || ahora <= 76)
        : visto.dice.startsWith('Ahora') && visto.dice.includes('Elaborando');
    // The four conditions are judged together, so the message carries the measurements to tell
    // which one failed.
    dice(
      cabe && llenas && forma && suya,
      `“Avance” y “Ahora”, ${ancho}, ${que}: a todo lo ancho, sin huecos (${JSON.stringify({ llenas, acostada, parada, altos, ...visto })})`,
    );
    await js(() => document.querySelector('#visor-tarjetas')!.scrollIntoView({ block: 'center' }));
    await revisa(`las tarjetas de arriba, ${ancho}, ${que}`);
    await foto(`s-sin-huecos-${ancho}-${que}`);
  };

  // The chat decides the width, so the order matters: narrow first, then the chat is hidden for
  // both wide cases, and shown again for the medium and narrow ones. The medium case is measured
  // inside the callback of `conElChatDe`.
  await panel({ ...SIN_CORRER, contraEquipo: CONTRA });
  await mira('angosto', 'quieto');
  await js(() => window.mostrarChat(false));
  await mira('ancho', 'quieto');
  await panel({ avance: AVANCE_QUIETO, contraEquipo: CONTRA, corridas: [CORRE] });
  await mira('ancho', 'corriendo');
  await js(() => window.mostrarChat(true));
  await conElChatDe(marco, 266, () => mira('media', 'corriendo'));
  await mira('angosto', 'corriendo');
});
