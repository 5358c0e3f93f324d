// Mantiene a la vista una pregunta recién abierta, sin pelearse con quien ya movió la página.
import { desplazarA, lugarDe, regresarA, yaSeTrajo, zonaQueDesplaza } from '../desplazar.ts';
import { conTeclado, traerConSuFila } from '../teclado/lugar.ts';

const CASI_NADA = 2;
const BAJO_EL_TITULO = 8;
const BAJO_LOS_BOTONES = 12;
const SECCION = '.plegable, .parte-hoja';
const NIVELES = 8;
const MIENTRAS_CRECE = 2000;

export const enDosCuadros = (f: () => void): void => {
  requestAnimationFrame(() => requestAnimationFrame(f));
};

/** Los títulos de las secciones, o las partes de una hoja, que contienen a un elemento: se pegan arriba y lo pueden tapar. */
function titulosSobre(elemento: Element): Element[] {
  const titulos: Element[] = [];
  let seccion = elemento.closest(SECCION);
  while (seccion && titulos.length < NIVELES) {
    const titulo = seccion.querySelector('.plegable-titulo, .parte-titulo');
    if (titulo) titulos.push(titulo);
    seccion = seccion.parentElement?.closest(SECCION) ?? null;
  }
  return titulos;
}

export interface Acomodo {
  /** Nadie ha movido la página desde que la pregunta se acomodó. */
  quieto(): boolean;
  /** Deja la página donde estaba antes de abrirla. */
  regresar(): void;
  /** Muestra la caja entera y la sigue mientras ella o sus títulos crecen. */
  mostrar(): void;
  bajoElTitulo(): void;
}

/** Se pide antes de poner la caja en `cont`, para recordar dónde estaba la página. */
export function acomodar(panel: HTMLElement, cont: HTMLElement): Acomodo {
  const zona = zonaQueDesplaza(cont);
  if (!zona) return { quieto: () => false, regresar() {}, mostrar() {}, bajoElTitulo() {} };
  const alAbrir = zona.scrollTop;
  const suLugar = cont !== zona && cont.checkVisibility() ? lugarDe(cont) : null;
  let suyo = alAbrir;
  const quieto = () => Math.abs(zona.scrollTop - suyo) <= CASI_NADA;
  const mover = (cuanto: number) => desplazarA(zona, zona.scrollTop + cuanto);

  const botones = () => panel.querySelector<HTMLElement>('.hoja-acciones')!;
  // Su orilla de abajo puede quedar bajo la flecha: lo que cuenta es que se vean ellos.
  const hastaSusBotones = () =>
    botones().lastElementChild!.getBoundingClientRect().bottom + BAJO_LOS_BOTONES;

  /** La que no cabe entera toma todo el alto que haya, y se recorre por dentro. */
  function medir() {
    // En el chat flota una flecha sobre la orilla de abajo, que entonces se va.
    const flota = Number.parseFloat(getComputedStyle(zona!).scrollPaddingBottom) || 0;
    const suya = zona!.getBoundingClientRect();
    const titulos = titulosSobre(panel).map(t => t.getBoundingClientRect().bottom);
    const tapa = Math.max(suya.top, ...titulos) + BAJO_EL_TITULO;
    panel.classList.remove('no-cabe');
    const { top } = panel.getBoundingClientRect();
    const bottom = hastaSusBotones();
    const noCabe = bottom - top > suya.bottom - flota - tapa;
    const orilla = suya.bottom - (noCabe ? 0 : flota);
    panel.classList.toggle('no-cabe', noCabe);
    panel.style.setProperty('--alto', `${orilla - tapa - BAJO_LOS_BOTONES}px`);
    return { noCabe, orilla, sobra: orilla - bottom, tapado: tapa - top };
  }

  function bajoElTitulo() {
    if (!panel.isConnected || !quieto()) return;
    const { noCabe, orilla, sobra, tapado } = medir();
    if (noCabe) mover(-tapado);
    else if (tapado > 0) mover(-Math.min(tapado, Math.max(0, sobra)));
    // Donde no caben ni unos renglones, lo que nunca se pierde de vista son ellos.
    const faltan = hastaSusBotones() - orilla;
    if (faltan > 0) mover(faltan);
    suyo = zona!.scrollTop;
    yaSeTrajo(cont);
  }

  /** Cambió de tamaño ella, lo que la tapa o lo que se ve: sin que nadie la haya movido. */
  const alCambiar = (f: () => void) => {
    const vigia = new ResizeObserver(() => {
      if (!panel.isConnected) return vigia.disconnect();
      // Se cerró su hoja: sin medidas no se sabe si cabe, y así se vería al regresar.
      if (panel.checkVisibility()) f();
    });
    return vigia;
  };

  function mostrar() {
    panel.scrollIntoView({ block: 'nearest', behavior: 'instant' });
    suyo = zona!.scrollTop;
    bajoElTitulo();
    enDosCuadros(bajoElTitulo);
    const sigue = () => {
      suyo = zona!.scrollTop;
      bajoElTitulo();
    };
    const crece = alCambiar(sigue);
    for (const elemento of [panel, ...titulosSobre(panel)]) crece.observe(elemento);
    setTimeout(() => crece.disconnect(), MIENTRAS_CRECE);
    alCambiar(() => {
      const [suya, ella] = [zona!, panel].map(uno => uno.getBoundingClientRect());
      if (ella!.bottom > suya!.top && ella!.top < suya!.bottom) sigue();
      else medir();
    }).observe(zona!);
  }

  // El título de una sección que se hizo larga con la caja mide más, y tarda en volver a medir lo de antes.
  function regresar() {
    if (suLugar && cont.checkVisibility()) regresarA(cont, suLugar);
    else desplazarA(zona!, alAbrir);
    // El foco pudo pasar a lo que sigue: quien va con el teclado lo tiene a la vista.
    const activo = document.activeElement as HTMLElement | null;
    if (conTeclado && activo && activo !== zona && zona!.contains(activo)) traerConSuFila(activo);
  }

  return { quieto, mostrar, bajoElTitulo, regresar };
}
