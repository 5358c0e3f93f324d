// Lo que empieza cerrado y se abre sólo si se pide: un renglón con su cuerpo, o una explicación.
import { nodo } from '../nodo.ts';
import { abiertasAqui } from './abiertas.ts';
import { desplegar } from './todo.ts';

type Quiza<T> = T | null | undefined | false | '';

/** Un renglón que se abre; sigue abierto, por su clave, aunque la lista se pinte otra vez. */
export function filaPlegable(
  clave: string,
  titulo: string,
  pastilla: Quiza<Node>,
  contenido: readonly Quiza<Node>[],
): HTMLElement {
  const fila = nodo('div', 'fila-lista fila-plegable');
  const cabeza = nodo('button', 'fila-cabeza');
  const flecha = nodo('span', 'flecha');
  flecha.ariaHidden = 'true';
  cabeza.append(nodo('span', 'nombre-papel', titulo), ...(pastilla ? [pastilla] : []), flecha);
  const cuerpo = nodo('div', 'fila-cuerpo');
  cuerpo.append(...contenido.filter(pieza => !!pieza));

  const suya = `fila:${clave}`;
  cabeza.ariaExpanded = String(abiertasAqui.has(suya));
  cuerpo.hidden = !abiertasAqui.has(suya);
  cabeza.addEventListener('click', () => {
    const abrir = cabeza.ariaExpanded !== 'true';
    if (abrir) abiertasAqui.add(suya);
    else abiertasAqui.delete(suya);
    desplegar(cabeza, cuerpo, abrir);
  });
  fila.append(cabeza, cuerpo);
  return fila;
}

/** Una explicación cerrada; cada texto es un párrafo. */
export function comoFunciona(
  contenido: readonly Quiza<Node | string>[],
  resumen = '¿Cómo funciona?',
): HTMLDetailsElement {
  const bloque = nodo('details', 'como-funciona');
  const cuerpo = nodo('div', 'como-cuerpo');
  for (const pieza of contenido)
    if (pieza) cuerpo.append(typeof pieza === 'string' ? nodo('p', 'nota', pieza) : pieza);
  bloque.append(nodo('summary', '', resumen), cuerpo);
  return bloque;
}
