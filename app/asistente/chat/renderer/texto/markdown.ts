// Lo que el asistente escribe, como elementos de la página.
//
//   formatear(burbuja, '**Listo.** Falta:\n\n- la balanza');
//
// Lo pintado se mide en su lugar, así que la caja va antes en la página. Para pintar muchas de un
// jalón, `enLote` las mide todas juntas al final; una enorme entra con `formatearPorPartes`.

import { subrayar } from '../../../../cimientos/glosario/renderer/glosario.ts';
import { con, nodo } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { trasElCuadro } from '../../../../cimientos/piezas/renderer/pantalla.ts';
import {
  llavesDePlegados,
  reabrirPlegados,
} from '../../../../cimientos/piezas/renderer/pliegues/plegados.ts';
import { vecinos } from '../../../../cimientos/piezas/renderer/vecinos.ts';
import { loQueSeAcepta } from '../../../../cimientos/texto/comun/aceptar.ts';
import { conEtiqueta } from '../../../../cimientos/texto/comun/etiquetas.ts';
import { sinRutas } from '../../../../cimientos/texto/comun/palabras.ts';
import { bloquesDe, comoSeLee, type FilaDeTabla, type MarkdownBlock } from '../../comun/bloques.ts';
import { NUNCA_CABE, parrafoCorto, parrafosDe, partirMedidos } from './cortos.ts';
import { enLinea, enRenglones, listaDe, type OpcionesDePintar } from './linea.ts';

export type { OpcionesDePintar } from './linea.ts';

/** Lo que el asistente escribió como se pinta y se copia, con sus rutas como lugar y nombre. */
export const comoSeVe = (texto: string): string =>
  comoSeLee(sinRutas(texto, vecinos.amigable ?? undefined));

/** Lo que se acepta, para ponerlo dentro de una frase, con lo que está por verificar de lo que cita. */
export const enLlanoConCitas = (texto: string): string =>
  loQueSeAcepta(texto, vecinos.librosQueFaltan?.());

/** Lo que se pone donde no hay cifra. */
const SIN_CIFRA = /^(?:[-–—]+|n\/?a|n\.\s?a\.|s\/[dn]|no aplica)$/i;
const CIFRA = /^[-−+]?\(?\s*(?:[$€]|MXN|USD)?\s*[-−(]?\d[\d.,\s]*%?\)?$/;
/** Una celda corta va en un renglón; una más larga ocupa varios, nunca de una palabra. */
const CELDA_LARGA = 24;

/** Las columnas que sólo traen cifras, que se leen alineadas a la derecha. */
function columnasDeCifras(filas: readonly FilaDeTabla[]): Set<number> {
  const cifras = new Map<number, boolean>();
  for (const { cabeza, celdas } of filas) {
    if (cabeza) continue;
    celdas.forEach((celda, i) => {
      const llana = celda.replace(/[*`~]/g, '').trim();
      if (llana && !SIN_CIFRA.test(llana))
        cifras.set(i, (cifras.get(i) ?? true) && CIFRA.test(llana));
    });
  }
  return new Set([...cifras].flatMap(([i, todas]) => (todas ? [i] : [])));
}

export function tabla(filas: readonly FilaDeTabla[], opciones: OpcionesDePintar = {}): HTMLElement {
  const caja = nodo('div', 'tabla');
  const cuadro = nodo('table');
  const cifras = columnasDeCifras(filas);
  for (const { cabeza, celdas } of filas) {
    const fila = nodo('tr');
    celdas.forEach((texto, i) => {
      const celda = nodo(cabeza ? 'th' : 'td');
      if (cifras.has(i)) celda.className = 'cifra';
      else if (texto.length > CELDA_LARGA) celda.className = 'larga';
      celda.append(...enLinea(texto, opciones));
      fila.append(celda);
    });
    cuadro.append(fila);
  }
  caja.append(cuadro);
  return caja;
}

function nodosDeBloque(bloque: MarkdownBlock, opciones: OpcionesDePintar): HTMLElement[] {
  switch (bloque.tipo) {
    case 'vacio':
    case 'renglon':
      return [];
    case 'regla':
      return [nodo('hr')];
    case 'codigo':
      return [nodo('pre', 'bloque-codigo', bloque.renglones.join('\n'))];
    case 'tabla':
      return [tabla(bloque.filas, opciones)];
    case 'titulo':
      return [con(nodo('p', `titulo n${bloque.nivel}`), ...enLinea(bloque.texto, opciones))];
    case 'cita':
      return [con(nodo('blockquote'), ...enRenglones(bloque.renglones, opciones))];
    default:
      return [listaDe(bloque, opciones)];
  }
}

/** Un párrafo de uno o varios renglones escritos, que se queda entero mientras quepa. */
function parrafosPara(
  renglones: readonly string[],
  opciones: OpcionesDePintar,
  carta: boolean,
): HTMLElement[] {
  if (renglones.length === 0) return [];
  if (!carta && renglones.length === 1) return parrafoCorto(renglones[0]!, opciones);
  if (!carta && renglones.join(' ').length > NUNCA_CABE) return parrafosDe(renglones, opciones);
  const parrafo = nodo('p');
  const conSusEtiquetas = renglones.map(renglon => conEtiqueta(renglon));
  parrafo.append(...enRenglones(conSusEtiquetas, opciones));
  if (!carta) parrafo.dataset.renglones = JSON.stringify(renglones);
  return [parrafo];
}

interface Pintada {
  caja: HTMLElement;
  opciones: OpcionesDePintar;
}

/** Lo pintado que se medirá al acabar el lote; null fuera de uno. */
let lote: Pintada[] | null = null;

function medir(pintadas: readonly Pintada[]): void {
  // Una carta se ve tal como se va a mandar: ni se parte ni se pliega.
  const enteras = pintadas.filter(({ caja }) => !caja.matches('.cliente-carta'));
  const conLiga = enteras.filter(({ opciones }) => opciones.liga);
  for (const { caja, opciones } of conLiga) partirMedidos([caja], opciones);
  partirMedidos(enteras.filter(({ opciones }) => !opciones.liga).map(({ caja }) => caja));
  for (const { caja } of pintadas) if (caja.matches('.suya')) subrayar(caja);
}

/** Pinta muchos mensajes y los mide juntos: la página se acomoda una vez y no una por mensaje. */
export function enLote<T>(pintar: () => T): T {
  if (lote) return pintar();
  lote = [];
  try {
    return pintar();
  } finally {
    const pintadas = lote;
    lote = null;
    medir(pintadas);
  }
}

/** Lo que irá en la caja, que se arma conforme se pide. */
function* nodosPara(
  caja: HTMLElement,
  texto: string | null | undefined,
  opciones: OpcionesDePintar = {},
): Generator<HTMLElement, void> {
  // En una nota, las rutas son de sus citas.
  const visible = opciones.liga ? comoSeLee(texto) : comoSeVe(texto ?? '');
  // Ya se leyó aquí, renglón por renglón: las reglas de la página no vuelven a pasar.
  caja.classList.add('tal-cual');
  const carta = caja.matches('.cliente-carta');
  caja.dataset.texto = visible;

  let renglones: string[] = [];
  for (const bloque of bloquesDe(visible)) {
    if (bloque.tipo === 'renglon') {
      renglones.push(bloque.texto);
      continue;
    }
    yield* parrafosPara(renglones, opciones, carta);
    renglones = [];
    yield* nodosDeBloque(bloque, opciones);
  }
  yield* parrafosPara(renglones, opciones, carta);
}

/** Pinta un Markdown en la caja, en lugar de lo que tenía; la lista que se abrió sigue abierta mientras llega lo demás. */
export function formatear(
  caja: HTMLElement,
  texto: string | null | undefined,
  opciones: OpcionesDePintar = {},
): void {
  const abiertos = llavesDePlegados(caja);
  caja.replaceChildren(...nodosPara(caja, texto, opciones));
  reabrirPlegados(caja, abiertos);
  if (lote) lote.push({ caja, opciones });
  else medir([{ caja, opciones }]);
}

/** Letras que la página acomoda en un cuadro. */
const PARTE = 3000;

/** Lo mismo, pero lo que pasa de unas pantallas llega en los cuadros siguientes, con `alCrecer`. */
export function formatearPorPartes(caja: HTMLElement, texto: string, alCrecer: () => void): void {
  if (lote || texto.length <= PARTE) {
    formatear(caja, texto);
    return;
  }
  const nodos = nodosPara(caja, texto);
  const seguir = () => {
    const llegan: HTMLElement[] = [];
    let letras = 0;
    let acabo = false;
    while (letras < PARTE && !acabo) {
      const { value, done } = nodos.next();
      if (value) llegan.push(value);
      letras += value?.textContent?.length ?? 0;
      acabo = done === true;
    }
    caja.append(...llegan);
    partirMedidos([caja]);
    alCrecer();
    if (acabo) subrayar(caja);
    else if (caja.isConnected) trasElCuadro(seguir);
  };
  caja.replaceChildren();
  seguir();
}
