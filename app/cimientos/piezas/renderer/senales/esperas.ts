// Ningún «…» se queda quieto: todo texto de espera de la página lleva su círculo que gira y, desde
// los 5 segundos, cuánto lleva. Las pantallas no hacen nada: se vigila la página entera.
import { es, lleva } from '../../comun/espera.ts';
import { enPantalla, menosMovimiento, trasElCuadro } from '../pantalla.ts';

/** Las piezas que ya se mueven junto a un texto: con ellas sobra el círculo. */
const PROPIAS =
  '.abriendo-circulo, .girador, .punto.trabajando, .punto-vivo, .punto-detras, .pulso, .cometa-linux';
/**
 * Donde no espera la aplicación: lo que escribió alguien, o lo que el asistente anotó (`anotado`), puede empezar y
 * acabar igual, más si se recortó.
 */
const SIN_CIRCULO =
  'script, style, textarea, input, select, option, title, code, pre, svg, .burbuja, .tal-cual, .anotado';
const ETIQUETAS = 'strong, b, em, i';
/** Donde un texto que crece empujaría a sus vecinos. */
const JUSTOS = 'button, .pastilla, .chip';

interface Espera {
  desde: number;
  texto: string;
  /** La pieza propia a la que se le pidió latir. */
  late: Element | null;
  /** Si su estilo deja libre el lugar después del texto (se ve una sola vez). */
  libreDespues?: boolean;
}

const vivos = new Map<Element, Espera>();

const esTexto = (nodo: Node): nodo is Text => nodo.nodeType === Node.TEXT_NODE;
const esElemento = (nodo: Node): nodo is Element => nodo.nodeType === Node.ELEMENT_NODE;
const hablaSolo = (elemento: Element) =>
  [...elemento.childNodes].some(hijo => esTexto(hijo) && hijo.data.trim());

/** Lo que dice un elemento por sí mismo, con sus negritas y cursivas. */
function textoPropio(elemento: Element): string {
  if (!hablaSolo(elemento) && !elemento.matches(ETIQUETAS)) return '';
  return [...elemento.childNodes]
    .filter(hijo => esTexto(hijo) || (esElemento(hijo) && hijo.matches(ETIQUETAS)))
    .map(hijo => hijo.textContent)
    .join('');
}

function dueno(texto: Text): Element | null {
  const padre = texto.parentElement;
  const abuelo = padre?.parentElement;
  return padre?.matches(ETIQUETAS) && abuelo && hablaSolo(abuelo) ? abuelo : padre;
}

const seMueve = (pieza: Element) => getComputedStyle(pieza).animationName !== 'none';
const seVe = (elemento: Element) =>
  elemento.checkVisibility({ visibilityProperty: true, opacityProperty: true });

const quitar = (elemento: Element, ...marcas: string[]) => {
  for (const marca of marcas) if (elemento.hasAttribute(marca)) elemento.removeAttribute(marca);
};
const dejarDeLatir = (espera?: Espera) => espera?.late?.removeAttribute('data-espera-late');

/** Las piezas propias de al lado: junto al elemento o junto a su padre. */
function vecinas(elemento: Element): Element[] {
  const padre = elemento.parentElement;
  return [padre, padre?.parentElement]
    .flatMap(caja => [...(caja?.children ?? [])])
    .filter(pieza => pieza !== elemento && pieza.matches(PROPIAS));
}

/** La pieza que ya se mueve por este texto; a la que no puede girar se le pide que lata. */
function laSuya(elemento: Element, espera: Espera): Element | null {
  const aLaVista = enPantalla(elemento);
  // Una vista cerrada por su clase cuenta sus piezas: al abrirse habría dos.
  const piezas = vecinas(elemento).filter(p => (aLaVista ? enPantalla(p) : !p.closest('[hidden]')));
  const moviendose = piezas.find(seMueve);
  const quieta = piezas[0];
  if (moviendose || !quieta) return moviendose ?? null;
  if (!aLaVista) return quieta;
  if (!menosMovimiento.matches) return null;
  quieta.setAttribute('data-espera-late', '');
  if (seMueve(quieta)) {
    espera.late = quieta;
    return quieta;
  }
  quieta.removeAttribute('data-espera-late');
  return null;
}

/** Si el estilo no usa ya el lugar de antes o de después del texto. */
const libre = (elemento: Element, lugar: '::before' | '::after') =>
  ['none', 'normal'].includes(getComputedStyle(elemento, lugar).content);

function mirar(elemento: Element): void {
  const texto = textoPropio(elemento);
  let espera = vivos.get(elemento);
  if (!texto.includes('…') || !es(texto) || elemento.closest(SIN_CIRCULO)) {
    quitar(elemento, 'data-espera', 'data-espera-lleva');
    dejarDeLatir(espera);
    vivos.delete(elemento);
    return;
  }
  if (espera?.texto !== texto) {
    espera = { desde: Date.now(), texto, late: espera?.late ?? null };
    vivos.set(elemento, espera);
    quitar(elemento, 'data-espera-lleva');
  }
  if (laSuya(elemento, espera)) quitar(elemento, 'data-espera');
  else if (!elemento.hasAttribute('data-espera')) {
    elemento.setAttribute('data-espera', libre(elemento, '::before') ? 'antes' : 'despues');
  }
}

/** Mira un nodo y todo texto de espera que tenga dentro. */
export function revisar(nodo: Node): void {
  if (esTexto(nodo)) {
    const quien = dueno(nodo);
    if (quien) mirar(quien);
    return;
  }
  if (!esElemento(nodo)) return;
  mirar(nodo);
  const textos = document.createTreeWalker(nodo, NodeFilter.SHOW_TEXT);
  while (textos.nextNode()) {
    const texto = textos.currentNode as Text;
    if (texto.data.includes('…')) revisar(texto);
  }
}

function contar(elemento: Element, espera: Espera): void {
  if (elemento.getAttribute('data-espera') !== 'antes') return;
  if (elemento.closest(JUSTOS) && !elemento.closest('[data-espera-cuenta]')) return;
  const cuanto = lleva(Date.now() - espera.desde);
  if (!cuanto || cuanto === elemento.getAttribute('data-espera-lleva')) return;
  espera.libreDespues ??= libre(elemento, '::after');
  if (espera.libreDespues) elemento.setAttribute('data-espera-lleva', cuanto);
}

function reloj(): void {
  for (const [elemento, espera] of [...vivos]) {
    if (!elemento.isConnected) {
      dejarDeLatir(espera);
      vivos.delete(elemento);
    } else if (!seVe(elemento)) {
      // Lo que no se ve ni se mira ni se toca: hay decenas, y la página tiene que poder quedarse quieta.
      espera.desde = Date.now();
      quitar(elemento, 'data-espera-lleva');
    } else {
      mirar(elemento);
      if (vivos.get(elemento) === espera) contar(elemento, espera);
    }
  }
}

function alCambiar(cambios: readonly MutationRecord[]): void {
  // A una caja le pueden llegar muchos de uno en uno: se mira una vez, con todos.
  const cajas = new Set<Element>();
  for (const { type, target, addedNodes } of cambios) {
    if (type === 'characterData') revisar(target);
    else if (type === 'attributes') {
      if (!(target as HTMLElement).hidden) revisar(target);
    } else {
      cajas.add(target as Element);
      addedNodes.forEach(revisar);
    }
  }
  for (const caja of cajas) {
    mirar(caja);
    if (caja.matches(ETIQUETAS) && caja.parentElement) mirar(caja.parentElement);
  }
}

/** Empieza a vigilar la página. */
export function empezar(): void {
  trasElCuadro(() => revisar(document.body));
  new MutationObserver(alCambiar).observe(document.body, {
    subtree: true,
    childList: true,
    characterData: true,
    attributeFilter: ['hidden'],
  });
  setInterval(reloj, 1000);
}

/** Algo de ahí adentro dice que está en marcha. */
export const esperaAhi = (caja: Element): boolean =>
  [...vivos.keys()].some(espera => caja.contains(espera) && seVe(espera));

const circuloVivo = (elemento: Element) => {
  const lado = elemento.getAttribute('data-espera');
  if (!lado) return false;
  const dibujo = getComputedStyle(elemento, lado === 'antes' ? '::before' : '::after');
  return dibujo.content !== 'none' && dibujo.animationName !== 'none';
};
const piezaViva = (elemento: Element) => vecinas(elemento).some(p => enPantalla(p) && seMueve(p));

/** Para las fotos: las esperas a la vista sin nada que se mueva. */
export function quietos(): string[] {
  const textos = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  const hallados = new Set<string>();
  while (textos.nextNode()) {
    const texto = textos.currentNode as Text;
    const quien = texto.data.includes('…') && dueno(texto);
    if (!quien || !es(textoPropio(quien)) || quien.closest(SIN_CIRCULO) || !seVe(quien)) continue;
    if (!circuloVivo(quien) && !piezaViva(quien)) hallados.add(textoPropio(quien).trim());
  }
  return [...hallados];
}

/** Para las fotos: las esperas a la vista con dos piezas que se mueven. */
export function dobles(): string[] {
  const marcados = [...document.querySelectorAll('[data-espera]')];
  const dos = marcados.filter(e => seVe(e) && circuloVivo(e) && piezaViva(e));
  return [...new Set(dos.map(textoPropio))];
}
