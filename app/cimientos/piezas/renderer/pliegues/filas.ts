// Lo que empieza cerrado y se abre sólo si se pide: un renglón con su cuerpo, o una explicación.
import { adorno, con, nodo, type Quiza } from '../nodo.ts';
import { abiertasAqui } from './abiertas.ts';
import { desplegar } from './todo.ts';

/** Un renglón que se abre; sigue abierto, por su clave, aunque la lista se pinte otra vez. */
export function filaPlegable(
  clave: string,
  titulo: string,
  pastilla: Quiza<Node>,
  contenido: readonly Quiza<Node>[],
): HTMLElement {
  const nombre = nodo('span', 'nombre-papel tal-cual', titulo);
  const cabeza = con(nodo('button', 'fila-cabeza'), nombre, pastilla, adorno('flecha'));
  const cuerpo = con(nodo('div', 'fila-cuerpo'), ...contenido);

  const suya = `fila:${clave}`;
  cabeza.ariaExpanded = String(abiertasAqui.has(suya));
  cuerpo.hidden = !abiertasAqui.has(suya);
  cabeza.addEventListener('click', () => {
    const abrir = cabeza.ariaExpanded !== 'true';
    if (abrir) abiertasAqui.add(suya);
    else abiertasAqui.delete(suya);
    desplegar(cabeza, cuerpo, abrir);
  });
  return con(nodo('div', 'fila-lista fila-plegable'), cabeza, cuerpo);
}

/** Una explicación cerrada; cada texto es un párrafo. */
export function comoFunciona(
  contenido: readonly Quiza<Node | string>[],
  resumen = '¿Cómo funciona?',
): HTMLDetailsElement {
  const parrafos = contenido.map(pieza =>
    typeof pieza === 'string' ? pieza && nodo('p', 'nota', pieza) : pieza,
  );
  const cuerpo = con(nodo('div', 'como-cuerpo'), ...parrafos);
  return con(nodo('details', 'como-funciona'), nodo('summary', '', resumen), cuerpo);
}
