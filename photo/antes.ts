// Todo botón que hace algo pregunta antes, ahí mismo: qué pasa, qué le llega al asistente, qué gasta y si tiene vuelta
// atrás. Mientras no se conteste, nada sale.
import type { Marco } from './marco.ts';

interface ComoPregunta {
  /** Lo que además tiene que leerse. */
  dice?: readonly string[];
  /** Lo hace la aplicación: al asistente no le llega nada. */
  sinAsistente?: boolean;
}

/** La pregunta de un botón que no vive en ningún renglón. */
export const GLOBO = '#globo:popover-open';

/** La pregunta abierta en un lugar, como la ve quien acaba de picar; null si no hay. */
export const leerPregunta = ({ js }: Pick<Marco, 'js'>, donde: string) =>
  js(cual => {
    const suya = document.querySelector<HTMLElement>(cual);
    if (!suya?.checkVisibility()) return null;
    const { left, right } = suya.getBoundingClientRect();
    const visor = document.querySelector('#visor')!;
    return {
      texto: suya.textContent!.replace(/\s+/g, ' ').trim(),
      botones: [...suya.querySelectorAll<HTMLElement>('button')]
        .filter(uno => uno.checkVisibility())
        .map(uno => uno.textContent)
        .join(),
      foco: document.activeElement!.textContent,
      cabe: left >= 0 && right <= innerWidth && visor.scrollWidth <= visor.clientWidth + 1,
    };
  }, donde);

/**
 * Pica un botón y revisa la pregunta que abre en ese lugar, que se queda abierta. Lo último de `donde` es la
 * pregunta misma: `#carta-filas .pregunta-quita`, o `GLOBO`.
 */
export async function preguntaAlPicar(
  marco: Marco,
  boton: string,
  donde: string,
  suBoton: string,
  { dice = [], sinAsistente = false }: ComoPregunta = {},
): Promise<void> {
  const mandados = () => marco.js<number>('mandadosEnFoto.length');
  const antes = await mandados();
  await marco.clicEn(boton);
  const suya = `document.querySelector(${JSON.stringify(donde)})`;
  await marco.hasta(`${suya}?.contains(document.activeElement)`, 5000);
  const vista = await leerPregunta(marco, donde);
  const partes = sinAsistente ? [] : ['Le llega al asistente: ', 'Gasta: ', 'Vuelta atrás: '];
  const faltan = [...partes, ...dice].filter(una => !vista?.texto.includes(una));
  const salieron = (await mandados()) - antes;
  marco.crearDice('t')(
    vista?.cabe &&
      vista.foco === 'Cancelar' &&
      vista.botones === `Cancelar,${suBoton}` &&
      faltan.length === 0 &&
      salieron === 0,
    `“${suBoton}” se pregunta antes, con “Cancelar” a la mano y sin que nada salga (${salieron}; ${faltan.join(' | ')}; ${JSON.stringify(vista)})`,
  );
}

/** «Ya lo mandé» pregunta en el lugar de sus botones, y “Cancelar” no marca nada. La deja abierta otra vez. */
export async function yaLoMande(
  marco: Marco,
  boton: string,
  caja: string,
  pregunta: string,
  foto?: string,
): Promise<void> {
  const { clicEn, dice, lee } = marco;
  const suya = `${caja} .pregunta-quita`;
  const como = { dice: [pregunta], sinAsistente: true };
  await preguntaAlPicar(marco, boton, suya, 'Sí, ya lo mandé', como);
  dice((await lee(boton))?.seVe === false, `“${pregunta}” toma el lugar de sus botones`);
  if (foto) {
    await marco.revisa(pregunta);
    await marco.foto(foto);
  }
  await clicEn(`${suya} .boton-texto`);
  dice(
    (await lee(suya)) === null && (await lee(boton))?.texto === 'Ya lo mandé',
    'y “Cancelar” lo deja como estaba, sin marcar nada',
  );
  await clicEn(boton);
}
