// Nada largo obliga a desplazarse a mano: una sección que pasa de dos pantallas lleva «Arriba» y
// «Abajo» en su título.
import { alFinal, alInicio, esLarga, seccionEnLaOrilla } from '../../comun/largas.ts';
import { acercar, seguirLeyendo } from '../desplazar.ts';
import { $ } from '../nodo.ts';
import { comoDesplazar, porCuadro, trasElCuadro } from '../pantalla.ts';
import { sinMoverElFoco } from '../teclado/quieto.ts';
import { vecinos } from '../vecinos.ts';
import { alPintarCielo, estaAbierta, montarPegados, repasarPegados, tituloDe } from './pegados.ts';
import { type Hacia, hacerSaltos, montarSaltosDeHoja, ponerOrillas } from './saltos.ts';

const panel = () => $('#visor')!;
const secciones = () => panel().querySelectorAll<HTMLElement>('.plegable');
const saltosDe = (seccion: Element) =>
  seccion.querySelector<HTMLElement>('.plegable-titulo > .saltos');

/** Cuánto aumentó la persona el tamaño de la letra. */
const letra = (elemento: Element) =>
  Number.parseFloat(getComputedStyle(elemento).getPropertyValue('--letra')) || 1;

/** Dónde están ahora una sección y el panel. */
function medidas(seccion: Element) {
  const caja = panel();
  const marco = caja.getBoundingClientRect();
  const { top, bottom } = seccion.getBoundingClientRect();
  return {
    seccionArriba: top,
    seccionAbajo: bottom,
    panelArriba: marco.top,
    panelAbajo: marco.bottom,
    scrollTop: caja.scrollTop,
    scrollMaximo: caja.scrollHeight - caja.clientHeight,
  };
}

/** Lleva el panel al principio o al final de una sección. */
export function irEnLaSeccion(seccion: Element, hacia: Hacia): void {
  const lugar = medidas(seccion);
  const top = hacia === 'arriba' ? alInicio(lugar) : alFinal(lugar);
  const behavior = comoDesplazar();
  acercar(panel(), top - lugar.scrollTop, behavior);
  panel().scrollTo({ top, behavior });
}

/** Con qué se acomodó cada título: mientras diga lo mismo, y con el mismo ancho, queda igual. */
const acomodados = new WeakMap<Element, string>();

/** En un renglón con su nombre: si no caben los tres, primero cede la cuenta, que ya se lee abajo, y luego bajan ellos. */
function acomodarSaltos(seccion: HTMLElement, boton: HTMLElement, saltos: HTMLElement): void {
  const como = `${boton.parentElement!.clientWidth} ${letra(seccion)} ${boton.textContent}`;
  if (acomodados.get(seccion) === como) return;
  acomodados.set(seccion, como);
  const bajan = () => saltos.offsetTop >= boton.offsetHeight;
  seccion.classList.remove('cede-cuenta');
  if (bajan()) seccion.classList.toggle('cede-cuenta', true);
  const abajo = bajan();
  if (abajo) seccion.classList.remove('cede-cuenta');
  // Sin nada a su lado, el nombre le deja su lugar a la flecha.
  seccion.classList.toggle('saltos-abajo', abajo);
}

export function marcarLarga(seccion: HTMLElement, altoPanel: number): void {
  const larga = esLarga(seccion.offsetHeight, altoPanel);
  const saltos = saltosDe(seccion);
  if (saltos && seccion.classList.contains('larga') !== larga) {
    seccion.classList.toggle('larga', larga);
    saltos.hidden = !larga;
  }
  if (!larga) return;
  const boton = tituloDe(seccion)?.querySelector<HTMLElement>('.plegable-boton');
  if (saltos && boton) acomodarSaltos(seccion, boton, saltos);
  const titulo = tituloDe(seccion)?.offsetHeight ?? 0;
  seccion.style.setProperty('--margen-larga', `${titulo + 12 * letra(seccion)}px`);
}

/** Sube la flecha de una sección al primer renglón de su nombre, si el nombre ocupa varios. */
export function flechaAlPrimerRenglon(seccion: Element): void {
  const titulo = tituloDe(seccion);
  const nombre = titulo?.querySelector('.plegable-nombre');
  const flecha = titulo?.querySelector('.flecha');
  if (!titulo || !nombre || !flecha) return;
  const antes = Number.parseFloat(titulo.style.getPropertyValue('--sube-flecha')) || 0;
  const conCuenta = !!titulo.querySelector('.cuenta')?.textContent;
  const aUnLado = conCuenta || (seccion.classList.contains('larga') && estaAbierta(seccion));
  const texto = document.createRange();
  texto.selectNodeContents(nombre);
  const renglon = aUnLado && [...texto.getClientRects()].find(r => r.width > 0 && r.height > 0);
  let sube = 0;
  if (renglon) {
    const caja = flecha.getBoundingClientRect();
    const centro = (r: DOMRect) => r.top + r.height / 2;
    sube = Math.round((centro(caja) + antes - centro(renglon)) * 10) / 10;
    // En un solo renglón las letras la dejan a menos de un pixel: no se mueve.
    if (sube <= 3) sube = 0;
  }
  if (Math.abs(sube - antes) < 0.5) return;
  if (sube) titulo.style.setProperty('--sube-flecha', `${sube}px`);
  else titulo.style.removeProperty('--sube-flecha');
}

/** Apaga o enciende los saltos de cada sección larga. Primero mide todas: escribir entre una y otra
    obligaría a acomodar el panel cada vez. */
export function orillasDeSecciones(): void {
  const medidos = [...secciones()].flatMap(seccion => {
    const saltos = seccion.classList.contains('larga') && saltosDe(seccion);
    return saltos ? [{ saltos, orillas: seccionEnLaOrilla(medidas(seccion)) }] : [];
  });
  for (const { saltos, orillas } of medidos) ponerOrillas(saltos, orillas);
}

/** Mide todas las secciones, después de un cambio de tamaño. */
export function medirLargas(): void {
  const alto = panel().clientHeight;
  alPintarCielo();
  for (const seccion of secciones()) {
    const seVe = seccion.offsetHeight > 0;
    if (seVe) seccion.style.setProperty('--alto-seccion', `${seccion.offsetHeight}px`);
    marcarLarga(seccion, alto);
    if (seVe) flechaAlPrimerRenglon(seccion);
  }
  orillasDeSecciones();
}

/** Lo que se trae a la vista dentro de una sección, o de una parte de una hoja, cae debajo de su título, tal como está ahora. */
function medirAntesDeTraer(): void {
  const traer = Element.prototype.scrollIntoView;
  Element.prototype.scrollIntoView = function (...como) {
    const seccion = this.closest<HTMLElement>('#visor .plegable');
    if (seccion) {
      marcarLarga(seccion, panel().clientHeight);
      const { panelArriba } = medidas(seccion);
      const suave = typeof como[0] === 'object' ? como[0].behavior : undefined;
      acercar(panel(), this.getBoundingClientRect().top - panelArriba, suave ?? 'auto');
    }
    const parte = this.closest<HTMLElement>('.parte-hoja');
    const alto = parte?.querySelector<HTMLElement>('.parte-titulo')?.offsetHeight;
    if (alto) parte!.style.setProperty('--alto-titulo', `${alto}px`);
    traer.apply(this, como);
  };
}

/** Le pone sus saltos a cada sección del panel y a cada hoja, y empieza a vigilar sus tamaños. */
export function montar(): void {
  const medir = porCuadro(() => {
    seguirLeyendo(panel());
    // El título de la que se hizo larga crece con sus saltos, y empuja lo de abajo.
    sinMoverElFoco(medirLargas);
    // Lo que crece o se encoge mueve a los títulos sin que nadie se desplace.
    repasarPegados();
  });
  const tamanos = new ResizeObserver(medir);
  tamanos.observe(panel());
  for (const seccion of secciones()) {
    // Lo que se oye de un título es su nombre y su cuenta, no sus saltos.
    const boton = tituloDe(seccion)?.querySelector('.plegable-boton');
    if (boton) boton.id ||= `titulo-${seccion.id}`;
    tituloDe(seccion)?.setAttribute('aria-labelledby', boton?.id ?? '');
    tamanos.observe(seccion);
  }
  // Nada es largo hasta que llega lo de la auditoría.
  trasElCuadro(() => {
    for (const seccion of secciones())
      tituloDe(seccion)?.append(
        hacerSaltos(hacia => {
          if (seccion.id === 'visor-rubros') vecinos.anotarLugarRubro?.();
          irEnLaSeccion(seccion, hacia);
        }),
      );
    document.querySelectorAll<HTMLElement>('.hoja-fondo').forEach(montarSaltosDeHoja);
    medir();
  });
  const alDesplazar = porCuadro(() => {
    seguirLeyendo(panel());
    orillasDeSecciones();
    repasarPegados();
  });
  panel().addEventListener('scroll', alDesplazar, { passive: true });
  montarPegados();
  medirAntesDeTraer();
}
