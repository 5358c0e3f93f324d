// Las pastillas de color, en las tarjetas, en los avisos plegados y en la barra de arriba.
import type { CabezaAviso, Pill } from '../../comun/pastilla.ts';
import { ponerTexto } from '../comunes.ts';
import { $, adorno, con, nodo, type Quiza } from '../nodo.ts';
import { porCuadro } from '../pantalla.ts';
import { vivo } from './vivo.ts';

/** Desde aquí una pastilla ya no cabe junto a su título. */
const MAX_CORTA = 32;

/** Lo último que se escribió en cada elemento. */
const escrito = new WeakMap<Element, string>();

/** Si eso mismo es lo que ya tiene el elemento; si no, queda anotado. */
function yaEsta(elemento: Element, contenido: string): boolean {
  if (escrito.get(elemento) === contenido) return true;
  escrito.set(elemento, contenido);
  return false;
}

/** La que cambia con la hora, como «hace 12 min», dice su texto cada vez. */
type Viva = Omit<Pill, 'texto'> & { texto: () => string };

export function pastillas(lista: readonly Quiza<Pill | Viva>[], clase = '') {
  const fila = nodo('div', `pastillas ${clase}`.trim());
  for (const pastilla of lista) {
    if (!pastilla) continue;
    const { texto, tono } = pastilla;
    const chip = nodo('span', `chip ${tono ?? ''}`.trim());
    const dice = typeof texto === 'function' ? vivo('span', '', texto) : String(texto);
    // Sin color no hay nada que el punto diga.
    fila.append(con(chip, tono && adorno('punto'), dice));
    if (chip.textContent.length > MAX_CORTA) fila.classList.add('larga');
  }
  return fila;
}

/** La cabeza de un aviso plegado: su título corto y sus pastillas. */
export function cabezaAviso(id: string, cabeza: CabezaAviso | null | undefined): void {
  const aviso = document.getElementById(id);
  const rotulo = aviso?.querySelector(':scope > * .aviso-rotulo');
  const hueco = aviso?.querySelector(':scope > * .aviso-pastillas');
  if (!cabeza || !rotulo || !hueco) return;
  ponerTexto(rotulo, cabeza.titulo);
  const fila = pastillas(cabeza.pastillas ?? []);
  if (!yaEsta(hueco, fila.outerHTML)) hueco.replaceChildren(fila);
}

/** Escribe una pastilla de la barra; `deMas` se calla cuando la barra no alcanza. */
export function ponerPastilla(elemento: Element, texto: string, deMas = '', resto = ''): void {
  if (yaEsta(elemento, [texto, deMas, resto].join('|'))) return;
  elemento.replaceChildren(texto, ...(deMas ? [nodo('span', 'de-mas', deMas)] : []), resto);
  ajustarBarra();
  // Una pastilla que se esconde antes de pintarse no cambia el tamaño que se vigila.
  otraVez();
}

/** Acomoda las pastillas de la barra a su ancho. */
export function ajustarBarra(): void {
  const barra = $('#barra');
  const derecha = $('#barra-derecha');
  if (!barra || !derecha) return;
  barra.classList.remove('apretada', 'muy-apretada', 'en-columnas');
  const noCabe = () => {
    const margen = Number.parseFloat(getComputedStyle(barra).paddingRight) || 0;
    const limite = barra.getBoundingClientRect().right - margen;
    return derecha.getBoundingClientRect().right > limite + 1;
  };
  const apretada = noCabe();
  if (apretada) {
    barra.classList.add('apretada');
    barra.classList.toggle('muy-apretada', noCabe());
    barra.classList.toggle('en-columnas', derecha.offsetHeight > barra.offsetHeight);
  }
  for (const pieza of derecha.querySelectorAll('.de-mas')) {
    // La que ya explica algo al pasar el ratón se queda con lo suyo.
    const pastilla = pieza.closest<HTMLElement>('.pastilla:not([data-con-ayuda])');
    const entera = apretada ? (pastilla?.textContent?.trim() ?? '') : '';
    if (pastilla && pastilla.title !== entera) pastilla.title = entera;
  }
}

const otraVez = porCuadro(ajustarBarra);

/** La barra se vuelve a acomodar cuando cambia su tamaño. */
export function vigilarBarra(): void {
  const tamanos = new ResizeObserver(otraVez);
  for (const id of ['#barra', '#barra-derecha']) {
    const elemento = $(id);
    if (elemento) tamanos.observe(elemento);
  }
}
