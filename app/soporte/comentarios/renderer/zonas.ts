// Qué partes de la ventana podrían decir algo de un cliente: en la captura salen hechas cuadros.
import { alFrente } from '../../../cimientos/piezas/renderer/hojas/foco.ts';
import type { Zona } from '../comun/registros.ts';

/** Donde la aplicación pone sus botones, sus títulos y sus etiquetas; también ahí hay nombres de la gente. */
const LEGIBLES = [
  'boton-vidrio',
  'boton-acento',
  'boton-principal',
  'boton-texto',
  'chip',
  'etiqueta',
  'plegable-nombre',
  'nombre-leyes',
  'barra',
  'pastilla',
]
  .map(clase => `.${clase}`)
  .join();
const SIN_TEXTO = '[hidden], script, style, svg';
const ENTEROS = 'input, textarea, select, img';
/** Lo que un dibujo dice, como el código con que un celular entra a las copias del despacho; un icono no dice nada. */
const DIBUJOS = 'svg[role="img"]';
/** Desde ese tamaño, en píxeles, una letra ocupa varios cuadros y se alcanza a leer: el nombre del cliente es el título. */
const LETRA_GRANDE = 20;

/** Adentro de un pliegue cerrado mide lo mismo que abierto: le haría cuadros a lo que está abajo. */
const doblado = (elemento: Element): boolean =>
  elemento.closest('details:not([open]) > :not(summary)')?.checkVisibility() === false;

interface Caja {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

const cruce = (a: Caja, b: Caja): Caja => ({
  left: Math.max(a.left, b.left),
  top: Math.max(a.top, b.top),
  right: Math.min(a.right, b.right),
  bottom: Math.min(a.bottom, b.bottom),
});

/** La parte de la ventana donde se alcanza a ver lo que tiene un elemento. */
function recortes(ventana: Caja) {
  const sabidos = new Map<Element, Caja>();
  function de(elemento: Element | null): Caja {
    if (!elemento || elemento === document.body) return ventana;
    const sabido = sabidos.get(elemento);
    if (sabido) return sabido;
    const { position, overflow, display } = getComputedStyle(elemento);
    let suyo = ventana;
    if (position === 'absolute') suyo = de((elemento as HTMLElement).offsetParent);
    else if (position !== 'fixed') suyo = de(elemento.parentElement);
    if (overflow !== 'visible' && !['contents', 'inline'].includes(display))
      suyo = cruce(suyo, elemento.getBoundingClientRect());
    sabidos.set(elemento, suyo);
    return suyo;
  }
  return de;
}

/** Lo que se ve de una caja con `tapa` encima. */
function asoma(caja: Caja, tapa: Caja): Caja[] {
  const { left, top, right, bottom } = cruce(caja, tapa);
  if (right <= left || bottom <= top) return [caja];
  const lados = [
    { ...caja, bottom: top },
    { ...caja, top: bottom },
    { left: caja.left, top, right: left, bottom },
    { left: right, top, right: caja.right, bottom },
  ];
  return lados.filter(lado => lado.right > lado.left && lado.bottom > lado.top);
}

/** Lo que la hoja del frente deja ver de lo que está atrás: también lo que asoma por sus esquinas redondas. */
function trasLaHoja(): (elemento: Element, caja: Caja) => Caja[] {
  const frente = alFrente(document.querySelectorAll<HTMLElement>('.hoja-fondo'));
  const hoja = frente?.querySelector('.hoja');
  if (!frente || !hoja) return (_, caja) => [caja];
  const { left, top, right, bottom } = hoja.getBoundingClientRect();
  const radio = Number.parseFloat(getComputedStyle(hoja).borderTopLeftRadius);
  const menos = (x: number, y: number): Caja => ({
    left: left + x,
    top: top + y,
    right: right - x,
    bottom: bottom - y,
  });
  const tapan = [menos(0, radio), menos(radio, 0), menos(radio * 0.3, radio * 0.3)];
  return (elemento, caja) =>
    elemento.closest('[popover], .barra') || frente.contains(elemento)
      ? [caja]
      : tapan.reduce((partes, tapa) => partes.flatMap(parte => asoma(parte, tapa)), [caja]);
}

/**
 * Todo texto a la vista. El que está donde la aplicación pone los suyos lleva lo que dice: se queda nítido
 * sólo si es de ella.
 */
export function zonasDeTexto(): Zona[] {
  const recorte = recortes({ left: 0, top: 0, right: innerWidth, bottom: innerHeight });
  const seVen = trasLaHoja();
  const zonas: Zona[] = [];
  const agregar = (
    elemento: Element,
    cajas: Iterable<Caja>,
    como: Pick<Zona, 'texto' | 'lisa'> = {},
  ) => {
    for (const caja of cajas) {
      const suya = cruce(caja, recorte(elemento));
      if (suya.right <= suya.left || suya.bottom <= suya.top) continue;
      for (const { left: x, top: y, right, bottom } of seVen(elemento, suya))
        zonas.push({ x, y, ancho: right - x, alto: bottom - y, ...como });
    }
  };

  const rango = document.createRange();
  const textos = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  while (textos.nextNode()) {
    const { data, parentElement: dueno } = textos.currentNode as Text;
    const dice = data.trim();
    if (!dice || !dueno || dueno.closest(SIN_TEXTO) || doblado(dueno)) continue;
    rango.selectNodeContents(textos.currentNode);
    agregar(dueno, rango.getClientRects(), {
      ...(dueno.closest(LEGIBLES) && { texto: dice }),
      ...(Number.parseFloat(getComputedStyle(dueno).fontSize) > LETRA_GRANDE && { lisa: true }),
    });
  }
  for (const entero of document.querySelectorAll(`${ENTEROS}, ${DIBUJOS}`))
    if (!entero.closest('[hidden]') && !doblado(entero))
      agregar(entero, entero.getClientRects(), entero.matches(DIBUJOS) ? { lisa: true } : {});
  return zonas;
}
