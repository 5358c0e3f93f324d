// Lo que recibe cada escena y las piezas con que se arman casi todas.
import { factor } from '../app/cimientos/marco/comun/letra.ts';
import type { Tamano } from '../escritorio/tipos.ts';
import { crearDice, type Dice } from './decir.ts';
import type { Foto } from './foto.ts';
import { FORMA_PAGINA, hasta, type Js } from './pagina.ts';
import type { Raton } from './raton.ts';
import type { Revisiones, SceneTools } from './revisiones.ts';
import type { Fotografiada } from './tipos.ts';

/** Lo que se espera a que algo salga o se vaya, en una compu ocupada. */
const PACIENCIA = 10_000;

export type Espera = (ms: number) => Promise<void>;

export interface Corrida extends Revisiones, Raton {
  app: Fotografiada;
  js: Js;
  espera: Espera;
  foto: Foto;
}

/** Una parada de la corrida: empieza con la página recién cargada, y regresa los ejemplos que cambió. */
export interface Escena {
  nombre: string;
  /** Necesita una auditoría abierta, como quien ya trabaja. */
  abierta?: true;
  tomar(corrida: Corrida): Promise<void>;
}

/** Las escenas que sólo reciben sus herramientas. */
export type FotosVuelta = (
  js: Js,
  espera: Espera,
  foto: Foto,
  herramientas: SceneTools,
) => Promise<void>;

export const escena = (fotos: FotosVuelta): Escena => ({
  nombre: fotos.name,
  tomar: ({ js, espera, foto, diseno, aire, controles, botones, parrafos }) =>
    fotos(js, espera, foto, { diseno, aire, controles, botones, parrafos }),
});

const NORMAL: Tamano = { ancho: 1280, alto: 840 };
const CHICA: Tamano = { ancho: 1100, alto: 640 };
/** Lo que deja una laptop con su barra de tareas. */
const LAPTOP: Tamano = { ancho: 1280, alto: 672 };

/** Lo que lleva el nombre de las fotos de la ventana más chica: con la letra más grande, y con la de siempre. */
export type Sufijo = '' | '-chica' | '-minima';

/** Cambia el tamaño de la ventana y el de su letra; acaba cuando la página ya se acomodó. */
async function medir({ js, app: { ventana } }: Corrida, tamano: Tamano, zoom: number) {
  // Los dos a la vez: la página se acomoda y se pinta una sola.
  await Promise.all([ventana.ponerTamano(tamano), ventana.ponerZoom(zoom)]);
  // Con la letra de antes, un clic caería en otro lugar.
  const llego = `Math.abs(devicePixelRatio - ${zoom}) < 0.001 &&
    Math.abs(innerWidth * ${zoom} - ${tamano.ancho}) < ${2 * zoom}`;
  if (!(await hasta(js, llego))) throw new Error('la ventana no llegó al tamaño pedido');
  await js('fotografo.esperarPintado()');
}

/**
 * Corre un paso en la ventana de siempre y en la más chica con la letra más grande. Lo que más se usa se ve
 * además en la más chica con la letra de siempre, que es como la tiene quien la pone junto a su Excel.
 */
export async function enLasDos(
  corrida: Corrida,
  cada: (sufijo: Exclude<Sufijo, '-minima'>) => Promise<void>,
  loMasUsado?: (sufijo: Sufijo) => Promise<void>,
): Promise<void> {
  const deSiempre = corrida.app.letra().factor;
  await cada('');
  await medir(corrida, CHICA, factor('mas'));
  try {
    await cada('-chica');
    if (loMasUsado) {
      await medir(corrida, CHICA, deSiempre);
      await loMasUsado('-minima');
    }
  } finally {
    await medir(corrida, NORMAL, deSiempre);
  }
}

/** Corre un paso en la ventana de una laptop, con la letra de siempre. */
export async function enLaptop(corrida: Corrida, paso: () => Promise<void>): Promise<void> {
  const { factor: deSiempre } = corrida.app.letra();
  await medir(corrida, LAPTOP, deSiempre);
  try {
    await paso();
  } finally {
    await medir(corrida, NORMAL, deSiempre);
  }
}

/** Lo que le falta a un botón de una sección para llegar a su orilla derecha; null si no se ve. */
export const aLaDerecha = ({ js }: Pick<Corrida, 'js'>, boton: string): Promise<number | null> =>
  js(cual => {
    const suyo = document.querySelector(cual);
    const caja = suyo?.closest('form, .plegable-cuerpo, .nota-pie') ?? suyo?.parentElement;
    if (!suyo?.checkVisibility() || !caja) return null;
    const { paddingRight } = getComputedStyle(caja);
    const orilla = caja.getBoundingClientRect().right - Number.parseFloat(paddingRight);
    // Un -0 no cruza a quien lo pidió.
    return Math.round(orilla - suyo.getBoundingClientRect().right) || 0;
  }, boton);

/** Lo que pasa con el chat de ese ancho, en pixeles; al acabar regresa al suyo. */
export async function conElChatDe(
  { js }: Pick<Corrida, 'js'>,
  ancho: number,
  adentro: () => Promise<unknown>,
): Promise<void> {
  const poner = (px: number | null) =>
    js(suyo => {
      const tablero = document.querySelector<HTMLElement>('#tablero')!;
      if (suyo) tablero.style.setProperty('--chat', `${suyo}px`);
      else tablero.style.removeProperty('--chat');
    }, px);
  await poner(ancho);
  await js('fotografo.esperarPintado()');
  try {
    await adentro();
  } finally {
    await poner(null);
  }
}

/** Lo que pasa con la letra de lo que se lee más grande; al acabar regresa a la de siempre. */
export async function conLetraMasGrande(
  { js }: Pick<Corrida, 'js'>,
  adentro: () => Promise<unknown>,
): Promise<void> {
  const poner = (tamano: string) =>
    js(`varemo.ponerTexto('${tamano}').then(pintarLetra).then(() => null)`);
  await poner('mas');
  try {
    await adentro();
  } finally {
    await poner('normal');
  }
}

/** Fotografía lo que se ve y lo revisa entero; `dice` es lo que la persona tiene que leer ahí. */
export async function pantalla(
  corrida: Corrida,
  nombre: string,
  dice: string,
  sufijo: Sufijo = '',
): Promise<void> {
  crearDice('pantalla')(
    await hasta(corrida.js, `fotografo.seLeeAhi(${JSON.stringify(dice)})`, PACIENCIA),
    `${nombre}${sufijo}: se lee “${dice}”`,
  );
  await revisada(corrida, `${nombre}${sufijo}`, sufijo ? `${dice}, en la ventana chica` : dice);
}

/** Fotografía lo que haya y lo revisa entero. */
export async function revisada(
  { foto, aire, controles }: Corrida,
  nombre: string,
  lugar: string,
): Promise<void> {
  await foto(nombre);
  await aire(lugar);
  await controles(lugar);
}

/** Con la barra lateral a la vista: en la ventana chica toma el lugar del chat, y se abre con su botón. */
export async function conLateral(
  { js, clicEn }: Corrida,
  adentro: () => Promise<unknown>,
): Promise<void> {
  const seVe = `document.getElementById('lateral').checkVisibility()`;
  const abierta = await js<boolean>(seVe);
  if (!abierta) {
    await clicEn('#ver-lateral');
    await hasta(js, seVe, PACIENCIA);
  }
  await adentro();
  if (!abierta) await clicEn('#ver-lateral');
}

/** Lo que dice arriba de su título, si es de las que se abren en «Configuración» de la barra lateral; null si no es. */
const rotuloDeHoja = (js: Js, boton: string, id: string) =>
  js(
    (suyo, hoja) => {
      if (!document.querySelector(`#leyes-lateral > ${suyo}`)) return null;
      const rotulo = document.querySelector<HTMLElement>(`#${hoja} .visor-sub`)!;
      const texto = document.createRange();
      texto.selectNodeContents(rotulo);
      const entero = rotulo.scrollWidth <= rotulo.clientWidth + 1;
      return `${rotulo.textContent}${entero && texto.getClientRects().length === 1 ? '' : ', cortado'}`;
    },
    boton,
    id,
  );

/** Abre una hoja con su botón y la cierra con su ×, como una persona: tiene que salir y que irse. */
export async function enHoja(
  corrida: Corrida,
  boton: string,
  id: string,
  adentro: () => Promise<unknown>,
): Promise<void> {
  const { js, clicEn } = corrida;
  const revisa = crearDice('hoja');
  const seVe = `document.getElementById('${id}').checkVisibility()`;
  await clicEn(boton);
  revisa(await hasta(js, seVe, PACIENCIA), `${id}: se abre al picar ${boton}`);
  const rotulo = await rotuloDeHoja(js, boton, id);
  revisa([null, 'Configuración'].includes(rotulo), `${id}: arriba de su título dice “${rotulo}”`);
  await adentro();
  await clicEn(`#${id} .hoja-cabeza [aria-label="Cerrar"]`);
  revisa(await hasta(js, `!${seVe}`, PACIENCIA), `${id}: se cierra con su ×`);
}

export interface Leido {
  seVe: boolean;
  texto: string;
  botones: [texto: string, clase: 'principal' | 'quita' | ''][];
}

/** Lo que dice un elemento y qué botones ofrece; null si no está. */
export const lee = (js: Js, selector: string): Promise<Leido | null> =>
  js(donde => {
    const elemento = document.querySelector<HTMLElement>(donde);
    if (!elemento) return null;
    const limpio = (texto: string | null) => (texto ?? '').replace(/\s+/g, ' ').trim();
    const seVe = (e: Element) => !e.closest('[hidden]') && e.getClientRects().length > 0;
    return {
      seVe: seVe(elemento),
      // biome-ignore lint/performance/useDomNodeTextContent: se lee lo que la persona ve.
      texto: limpio(elemento.innerText),
      botones: [...elemento.querySelectorAll('button')]
        .filter(seVe)
        .map((b): [string, 'principal' | 'quita' | ''] => [
          limpio(b.textContent),
          b.matches('.boton-acento') ? 'principal' : b.matches('.peligro') ? 'quita' : '',
        ]),
    };
  }, selector);

/** Las faltas de forma que se ven ahora y dicen eso. */
export const forma = async (js: Js, dice: RegExp): Promise<string[]> =>
  (await js<{ malos: string[] }>(FORMA_PAGINA)).malos.filter(falta => dice.test(falta));

/** Deja ese texto en un campo, como si la persona lo acabara de escribir. */
export const escribir = (js: Js, campo: string, texto: string): Promise<void> =>
  js(
    (donde, dice) => {
      const caja = document.querySelector<HTMLTextAreaElement>(donde)!;
      caja.value = dice;
      caja.dispatchEvent(new Event('input', { bubbles: true }));
    },
    campo,
    texto,
  );

export { crearDice, type Dice, hasta };
