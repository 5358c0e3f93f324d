// Un párrafo largo, ya abierto, se lee en párrafos de pocos renglones, partidos donde acaba una oración.
import { partir } from '../../../texto/comun/parrafos.ts';
import { nodo } from '../nodo.ts';
import { enPantalla } from '../pantalla.ts';

/** Los renglones que a lo más tiene cada párrafo de uno abierto. */
const RENGLONES_MAX = 5;
const RENGLONES_DE_PREGUNTA = 4;
/** Menos que esto no es un párrafo. */
const LARGO_MINIMO = 40;

export const altoDeRenglon = (parrafo: Element): number | null =>
  Number.parseFloat(getComputedStyle(parrafo).lineHeight) || null;

/** Todo su alto, también el de lo que está cortado o escrito en línea. */
export const altoDe = (parrafo: HTMLElement): number =>
  Math.max(parrafo.scrollHeight, parrafo.offsetHeight);

const sePuedePartir = (parrafo: HTMLElement) =>
  parrafo.childElementCount === 0 && enPantalla(parrafo) && altoDeRenglon(parrafo) !== null;

/** Corta su texto en trozos de esos renglones; `holgura` descuenta lo que un renglón no llena. */
function trozosDe(parrafo: HTMLElement, maximo: number, holgura: number): string[] {
  const renglones = Math.round(altoDe(parrafo) / altoDeRenglon(parrafo)!);
  const texto = (parrafo.textContent ?? '').trim();
  if (renglones <= maximo) return [texto];
  const largo = Math.floor((texto.length / renglones) * maximo * holgura);
  return partir(texto, Math.max(LARGO_MINIMO, largo));
}

/** Deja el primer trozo en el elemento y pone los demás después, en otros iguales. */
function repartir(uno: HTMLElement, [primero = '', ...resto]: string[]): HTMLElement[] {
  if (resto.length === 0) return [uno];
  uno.textContent = primero;
  const nuevos = resto.map(trozo => {
    const otro = document.createElement(uno.tagName);
    otro.className = uno.className;
    otro.textContent = trozo;
    return otro;
  });
  uno.after(...nuevos);
  return [uno, ...nuevos];
}

/** Parte párrafos abiertos y contesta los que agregó después de cada uno. */
export function partirEnPantalla(parrafos: readonly HTMLElement[]) {
  let partes = parrafos
    .filter(p => p.dataset.partido === undefined && sePuedePartir(p))
    .map(p => [p]);
  for (const holgura of [0.95, 0.85]) {
    // Se miden todos antes de escribir: así la página se acomoda una vez, no una por párrafo.
    const trozos = partes.map(de => de.map(uno => trozosDe(uno, RENGLONES_MAX, holgura)));
    partes = partes.map((de, i) => de.flatMap((uno, k) => repartir(uno, trozos[i]![k]!)));
  }
  for (const uno of partes.flat()) uno.dataset.partido = '';
  return new Map(partes.map(([parrafo, ...agregados]) => [parrafo!, agregados]));
}

/** El texto de una pregunta se lee entero, en párrafos cortos y sin cambiarle una letra. */
export function parrafosDePregunta(parrafo: HTMLElement): void {
  if (!sePuedePartir(parrafo)) return;
  const trozos = trozosDe(parrafo, RENGLONES_DE_PREGUNTA, 0.95);
  if (trozos.length < 2 || trozos.join(' ') !== parrafo.textContent?.trim()) return;
  parrafo.replaceChildren(
    ...trozos.map((trozo, i) =>
      nodo('span', 'parrafo-pregunta', i < trozos.length - 1 ? `${trozo} ` : trozo),
    ),
  );
}
