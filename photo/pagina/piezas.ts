// Las piezas de la pantalla que llegaron sin lo suyo o quedaron pegadas a la de junto.
import { rgba } from '../botones_foto.ts';
import { caja, corto, encima, esElemento, hayTexto, idDe, px, todos } from './visto.ts';

type SeVe = (elemento: Element) => boolean;

const TITULOS = 'h1, h2, h3, h4, .plegable-nombre, .nombre-papel, .etiqueta-renglon';
const TARJETAS = '.fila-lista, .papel, .burbuja, .aviso-rutina, .pregunta, .persona-fila';
const SE_LLENAN = 'img, svg, canvas, input, textarea, select, progress';

function* vacias(seVe: SeVe) {
  for (const icono of todos('svg.icono'))
    if (seVe(icono) && !icono.childElementCount) yield `un icono sin dibujo (en #${idDe(icono)})`;
  for (const titulo of todos(TITULOS))
    if (seVe(titulo) && !hayTexto(titulo) && !titulo.querySelector(SE_LLENAN))
      yield `un título vacío (en #${idDe(titulo)})`;
  for (const tarjeta of todos(TARJETAS))
    if (seVe(tarjeta) && !hayTexto(tarjeta) && !tarjeta.querySelector(SE_LLENAN))
      yield `una tarjeta vacía (en #${idDe(tarjeta)})`;
}

const PINTADOS = '.boton-vidrio, .boton-texto, .boton-acento, .boton-principal';

function* pegados(seVe: SeVe) {
  for (const boton of todos(`:is(${PINTADOS}) + :is(${PINTADOS})`)) {
    const previo = boton.previousElementSibling!;
    if (!seVe(boton) || !seVe(previo)) continue;
    const { x, y } = encima(caja(boton), caja(previo));
    if ((y > 2 && x > -2) || (x > 2 && y > -2))
      yield `dos botones pegados: «${corto(previo, 30)}» y «${corto(boton, 30)}»`;
  }
}

const conCaja = (elemento: Element): boolean => {
  const { backgroundColor, backgroundImage, boxShadow, borderLeftWidth } =
    getComputedStyle(elemento);
  const seNota = (rgba(backgroundColor)?.a ?? 0) > 0.04;
  return seNota || backgroundImage !== 'none' || boxShadow !== 'none' || px(borderLeftWidth) > 0;
};

/** Lo de una tarjeta no toca su orilla. */
function* aLaOrilla(seVe: SeVe) {
  for (const tarjeta of todos(TARJETAS)) {
    if (!seVe(tarjeta) || !conCaja(tarjeta)) continue;
    const { left, right } = caja(tarjeta);
    const pegado = [...tarjeta.children].find(hijo => {
      if (!esElemento(hijo) || !hayTexto(hijo) || !seVe(hijo) || hijo.matches('button'))
        return false;
      const suya = caja(hijo);
      const { paddingLeft, paddingRight } = getComputedStyle(hijo);
      return suya.left + px(paddingLeft) < left + 4 || suya.right - px(paddingRight) > right - 4;
    });
    if (pegado) yield `pegado a la orilla de su tarjeta: «${corto(pegado, 40)}»`;
  }
}

export const piezas = (seVe: SeVe): string[] => [
  ...vacias(seVe),
  ...pegados(seVe),
  ...aLaOrilla(seVe),
];
