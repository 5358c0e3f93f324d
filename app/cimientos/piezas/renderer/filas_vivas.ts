// Una lista que se pinta otra vez sin mover a quien la lee: cada renglón es el mismo mientras su dato
// diga lo mismo, y los demás se acomodan a su alrededor.
//
//   ponerFilas($('#filas')!, papeles, { clave: p => `${p.rubro}|${p.nombre}`, fila: filaDelPapel });

export interface Como<T> {
  /** Lo que distingue a un renglón de los demás de la lista. */
  clave: (dato: T) => string;
  fila: (dato: T) => HTMLElement;
  /** De qué depende el renglón, además de su dato. */
  con?: unknown;
}

interface Pintada {
  firma: string;
  deQuien: string | undefined;
  fila: HTMLElement;
}

/** La auditoría que se ve: dos papeles iguales de dos clientes no son el mismo renglón. */
let deQuien: string | undefined;
export const filasDe = (trabajo: string | undefined): void => {
  deQuien = trabajo;
};

/** Quien escribe en un renglón sigue en él: lo que cambió se pinta cuando acabe. */
const seEscribe = ({ fila }: Pintada): boolean => fila.querySelector('[data-escribe]') !== null;

const pintadas = new WeakMap<Element, Map<string, Pintada>>();

/** Si la persona escribe en el renglón de esa lista que tiene esa clave. */
export function seEscribeEn(caja: Element, clave: string): boolean {
  const suya = pintadas.get(caja)?.get(clave);
  return suya !== undefined && seEscribe(suya);
}

/** Cambia de lugar sin que el elemento pierda el foco, donde el navegador sabe. */
const mover = (caja: Element, fila: HTMLElement, antesDe: Element | null) => {
  const conEstado = caja as Element & { moveBefore?: (fila: Node, antesDe: Node | null) => void };
  if (conEstado.moveBefore && fila.parentNode === caja) conEstado.moveBefore(fila, antesDe);
  else caja.insertBefore(fila, antesDe);
};

/** Contesta si algún renglón se hizo, se fue o cambió de lugar. */
export function ponerFilas<T>(
  caja: Element,
  datos: readonly T[],
  { clave, fila, con }: Como<T>,
): boolean {
  const antes = pintadas.get(caja) ?? new Map<string, Pintada>();
  const ahora = new Map<string, Pintada>();
  const fuera = JSON.stringify([con, deQuien]);
  for (const dato of datos) {
    // Dos iguales se distinguen por su orden.
    let llave = clave(dato);
    while (ahora.has(llave)) llave += '·';
    const firma = JSON.stringify(dato) + fuera;
    const suya = antes.get(llave);
    const sigue = suya && (suya.firma === firma || (suya.deQuien === deQuien && seEscribe(suya)));
    ahora.set(llave, sigue ? suya : { firma, deQuien, fila: fila(dato) });
  }
  pintadas.set(caja, ahora);

  const filas = [...ahora.values()].map(una => una.fila);
  if (filas.length === caja.children.length && filas.every((una, i) => una === caja.children[i]))
    return false;
  const quedan = new Set<Element>(filas);
  // Quien tenía el foco en un renglón que se hizo otra vez lo conserva en el nuevo.
  const enfocado = document.activeElement;
  const perdida = [...antes].find(
    ([, una]) => una.fila.contains(enfocado) && !quedan.has(una.fila),
  );
  for (const vieja of [...caja.children]) if (!quedan.has(vieja)) vieja.remove();
  for (const [i, una] of filas.entries())
    if (caja.children[i] !== una) mover(caja, una, caja.children[i] ?? null);
  if (!perdida || document.activeElement === enfocado) return true;
  const botones = 'button, a, input, textarea';
  const lugar = [...perdida[1].fila.querySelectorAll(botones)].indexOf(enfocado!);
  const nueva = ahora.get(perdida[0])?.fila;
  (nueva?.querySelectorAll<HTMLElement>(botones)[lugar] ?? nueva)?.focus({ preventScroll: true });
  return true;
}
