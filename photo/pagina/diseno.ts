// Botones, opciones, contornos, flechas, círculos, letra y rutas, como dice la guía de diseño.
import { type Color, faltaParaLeer, PARA_LEER, rgba } from '../botones_foto.ts';
import {
  caja,
  conCaja,
  crearSeVe,
  distintos,
  ESCONDIDO,
  limpio,
  nombre,
  px,
  seLee,
  textos,
  todos,
} from './visto.ts';

type SeVe = (elemento: Element) => boolean;

const conMascara = (elemento: Element, parte?: string): boolean =>
  !['', 'none'].includes(getComputedStyle(elemento, parte).maskImage);

const conContorno = (elemento: Element): boolean => {
  const { boxShadow, borderTopWidth } = getComputedStyle(elemento);
  return boxShadow !== 'none' || px(borderTopWidth) >= 0.5;
};

function* secundarios(seVe: SeVe) {
  for (const boton of todos('.boton-texto:not(.liga)')) {
    if (boton.matches(PARA_LEER) || boton.closest('td, th') || !seVe(boton)) continue;
    const { borderTopWidth, borderTopLeftRadius } = getComputedStyle(boton);
    if (px(borderTopWidth) < 0.5 || px(borderTopLeftRadius) < 12)
      yield `lo secundario sin su píldora: «${nombre(boton)}»`;
  }
}

const DICE_QUE_LEE = /^(?:Ver más|Ver menos|Ver \d+ más|Ver cuáles|Abrir todo|Cerrar todo)$/;

function* paraLeer(seVe: SeVe) {
  for (const boton of todos('button')) {
    const dice = limpio(boton.textContent);
    if (!DICE_QUE_LEE.test(dice) || boton.matches(PARA_LEER) || boton.closest('td, th')) continue;
    if (seVe(boton))
      yield `«${dice}» como botón: es para leer, va discreto (sólo la letra en azul con su flechita)`;
  }
  for (const liga of todos(PARA_LEER).filter(seVe)) {
    const falta = faltaParaLeer(getComputedStyle(liga));
    if (falta) yield `«${nombre(liga)}» ${falta} (es para leer: va discreto)`;
    if (!conMascara(liga, '::after')) yield `«${nombre(liga)}» sin su flechita en vector`;
    else if (
      getComputedStyle(liga, '::after').display === 'inline' &&
      !/flex|grid/.test(getComputedStyle(liga).display)
    )
      yield `«${nombre(liga)}» con su flechita sin tamaño: no se ve`;
  }
}

const ELEGIDO = '[aria-checked="true"], [aria-pressed="true"], [aria-selected="true"], .elegida';
const LLENOS = `.boton-acento, .boton-principal, .segmento > button:is(${ELEGIDO}),
  .chip-conversacion[aria-pressed="true"], .leyes-opcion:is(${ELEGIDO})`;
const VERDES = '.listo, .revisado, .ok, .firme, .hecho-otra';
const CON_CONTORNO = `.boton-vidrio:not(.glass), .segmento > button:not(${ELEGIDO}),
  .chip-conversacion:not([aria-pressed="true"]), .chip:not(${VERDES}), .cuenta:not(:empty)`;

const esAzul = (color: Color | null): boolean => color !== null && color.b - color.r >= 40;

function* rellenos(seVe: SeVe) {
  for (const boton of todos(LLENOS))
    if (seVe(boton) && !esAzul(rgba(getComputedStyle(boton).backgroundImage)))
      yield `lo principal o lo elegido, sin su relleno azul: «${nombre(boton)}»`;
  for (const elemento of todos(CON_CONTORNO))
    if (seVe(elemento) && !conContorno(elemento))
      yield `sin su contorno (de día no se ve): «${nombre(elemento)}»`;
}

function* flechas(seVe: SeVe) {
  for (const flecha of todos('.flecha, .flecha-fila'))
    if (seVe(flecha) && !conMascara(flecha))
      yield `una flecha sin vector: «${nombre(flecha.closest('button') ?? flecha)}»`;
  for (const cabeza of todos('summary'))
    if (seVe(cabeza) && !conMascara(cabeza, '::before'))
      yield `la flecha de «${nombre(cabeza)}», sin vector`;
}

const CIRCULOS =
  '.punto, .punto-vivo, .redondo, .redondo-chico, .cal-dia, .monograma, .enviar, .adjuntar';

function* circulos(seVe: SeVe) {
  for (const elemento of todos(`${CIRCULOS}, .cuenta, .chip`).filter(seVe)) {
    const { width, height } = caja(elemento);
    if (!elemento.matches('.cuenta, .chip') && Math.abs(width - height) > 1)
      yield `un círculo deformado (${Math.round(width)}×${Math.round(height)}): «${nombre(elemento)}»`;
    const padre = elemento.parentElement;
    if (
      padre &&
      /flex/.test(getComputedStyle(padre).display) &&
      Number(getComputedStyle(elemento).flexShrink) !== 0
    )
      yield `se encoge en su renglón: «${nombre(elemento)}»`;
  }
}

function* letraChica(seVe: SeVe) {
  for (const { parentElement: padre } of textos())
    if (padre && seVe(padre) && px(getComputedStyle(padre).fontSize) < 9)
      yield `letra de menos de 9 px: «${nombre(padre)}»`;
}

/** Las rutas sólo se dicen donde la persona las ocupa. */
const CON_RUTAS = '.permiso, details[open], .burbuja, .nota-cuerpo';
const RUTA = /(?:\/Users\/|[A-Z]:\\Users\\|en Inicio ›[^\n]*›)[^\n]{0,40}/g;

function* rutas() {
  const permitidas = todos(CON_RUTAS).filter(conCaja).map(seLee);
  for (const [ruta] of seLee(document.body).matchAll(RUTA))
    if (!permitidas.some(dice => dice.includes(ruta)))
      yield `una ruta a la vista: «${ruta.slice(0, 50)}»`;
}

export function diseno(): string[] {
  const seVe = crearSeVe(`${ESCONDIDO}, details:not([open]) > .como-cuerpo`);
  return distintos(
    [secundarios, paraLeer, rellenos, flechas, circulos, letraChica, rutas].flatMap(regla => [
      ...regla(seVe),
    ]),
  );
}
