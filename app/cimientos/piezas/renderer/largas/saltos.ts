// «Arriba» y «Abajo»: los saltos de lo que no cabe en la pantalla, y los de cada hoja.
import { enLaOrilla, esLarga, type Orillas } from '../../comun/largas.ts';
import { apagar } from '../botones/apagar.ts';
import { seguirLeyendo } from '../desplazar.ts';
import { boton, nodo } from '../nodo.ts';
import { comoDesplazar, porCuadro } from '../pantalla.ts';

export type Hacia = 'arriba' | 'abajo';

const SALTOS: readonly (readonly [Hacia, string])[] = [
  ['arriba', 'Arriba'],
  ['abajo', 'Abajo'],
];

/** Los cuerpos de las hojas que se desplazan. */
const CUERPOS_DE_HOJA =
  '.leyes-cuerpo, .ahora-cuerpo, .aprobar-cuerpo, .aprobar-pendientes, .pendiente-cuerpo, .nota-cuerpo, .mensajes';

/** Los dos botones, escondidos hasta que hagan falta. */
export function hacerSaltos(alSaltar: (hacia: Hacia) => void, clase = ''): HTMLElement {
  const saltos = nodo('span', `saltos ${clase}`.trim());
  saltos.hidden = true;
  for (const [hacia, texto] of SALTOS) {
    const salto = boton('boton-texto salto', texto, () => alSaltar(hacia));
    salto.dataset.hacia = hacia;
    saltos.append(salto);
  }
  return saltos;
}

/** Apaga el salto que no movería nada. Sólo toca el que cambia: corre con cada desplazamiento. */
export function ponerOrillas(saltos: Element, orillas: Orillas): void {
  for (const boton of saltos.querySelectorAll<HTMLButtonElement>('.salto')) {
    const hacia = boton.dataset.hacia as Hacia;
    if (orillas[hacia] === (boton.ariaDisabled === 'true')) continue;
    apagar(boton, orillas[hacia] ? { estado: `Ya estás hasta ${hacia}.` } : null);
  }
}

/** El cuerpo de la hoja que de verdad se desplaza, o null. */
function cuerpoDe(hoja: HTMLElement): HTMLElement | null {
  const cuerpos = [...hoja.querySelectorAll<HTMLElement>(CUERPOS_DE_HOJA)].filter(
    c => c.clientHeight > 0 && c.scrollHeight > c.clientHeight,
  );
  return cuerpos.sort((a, b) => b.scrollHeight - a.scrollHeight)[0] ?? null;
}

const RENGLON = 40;

/** Cuánto mueve cada tecla lo que se lee, según lo que se ve de él. */
const TECLAS: Readonly<Record<string, (visible: number) => number>> = {
  ArrowDown: () => RENGLON,
  ArrowUp: () => -RENGLON,
  PageDown: visible => visible - RENGLON,
  PageUp: visible => RENGLON - visible,
  End: () => Number.MAX_SAFE_INTEGER,
  Home: () => -Number.MAX_SAFE_INTEGER,
};

/** El foco está en la hoja o en su cabeza, y no en lo que se desplaza: ahí el navegador no lo movería. */
function leerConTeclas(hoja: HTMLElement, tecla: KeyboardEvent): void {
  const { key, target, defaultPrevented, repeat } = tecla;
  const cuanto = TECLAS[key];
  if (!cuanto || defaultPrevented || tecla.altKey || tecla.ctrlKey || tecla.metaKey) return;
  const cuerpo = cuerpoDe(hoja);
  if (!cuerpo || cuerpo.contains(target as Node)) return;
  if ((target as Element).matches('input, textarea, select')) return;
  tecla.preventDefault();
  const behavior = repeat ? 'instant' : comoDesplazar();
  cuerpo.scrollBy({ top: cuanto(cuerpo.clientHeight), behavior });
}

/** Le pone a una hoja sus saltos, junto a su botón de cerrar. */
export function montarSaltosDeHoja(hoja: HTMLElement): void {
  const cabeza = hoja.querySelector('.hoja-cabeza');
  if (!cabeza) return;
  const saltos = hacerSaltos(hacia => {
    const cuerpo = cuerpoDe(hoja);
    const top = hacia === 'arriba' ? 0 : cuerpo?.scrollHeight;
    cuerpo?.scrollTo({ top, behavior: comoDesplazar() });
  }, 'saltos-hoja');
  const cerrar = [...cabeza.children].filter(hijo => hijo.matches('button')).at(-1);
  cabeza.insertBefore(saltos, cerrar ?? null);

  const orillas = (cuerpo: HTMLElement) => {
    // Las pláticas cuidan su propio lugar.
    if (!cuerpo.matches('.mensajes')) seguirLeyendo(cuerpo);
    ponerOrillas(saltos, enLaOrilla(cuerpo.scrollTop, cuerpo.scrollHeight, cuerpo.clientHeight));
  };

  const medir = porCuadro(() => {
    // Cerrada se olvida por dónde iba: al abrirse otra vez puede ir a otro lado.
    if (hoja.hidden) return hoja.querySelectorAll(CUERPOS_DE_HOJA).forEach(seguirLeyendo);
    const cuerpo = cuerpoDe(hoja);
    const larga = !!cuerpo && esLarga(cuerpo.scrollHeight, cuerpo.clientHeight);
    // Escribirlo igual también cuenta como cambio, y la hoja se mediría sin fin.
    if (saltos.hidden === larga) saltos.hidden = !larga;
    if (cuerpo) orillas(cuerpo);
  });
  new MutationObserver(medir).observe(hoja, {
    subtree: true,
    childList: true,
    attributeFilter: ['hidden', 'open'],
  });
  new ResizeObserver(medir).observe(hoja);
  const alDesplazar = porCuadro(() => {
    const cuerpo = cuerpoDe(hoja);
    if (cuerpo) orillas(cuerpo);
  });
  hoja.addEventListener('scroll', alDesplazar, { capture: true, passive: true });
  hoja.addEventListener('keydown', tecla => leerConTeclas(hoja, tecla));
  medir();
}
