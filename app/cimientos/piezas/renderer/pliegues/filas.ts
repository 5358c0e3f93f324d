// Lo que empieza cerrado y se abre sólo si se pide: un renglón con su cuerpo, o una explicación.
import { adorno, con, nodo, type Quiza } from '../nodo.ts';
import { abiertasAqui } from './abiertas.ts';
import { desplegar } from './todo.ts';

/** Un renglón que se abre, con lo que se lee de él cerrado; sigue abierto, por su clave, aunque la lista se pinte otra vez. */
export function renglonQueSeAbre(
  clave: string,
  ...cerrado: readonly Quiza<Node>[]
): { fila: HTMLElement; cuerpo: HTMLElement } {
  const cabeza = con(nodo('button', 'fila-cabeza'), ...cerrado, adorno('flecha'));
  const cuerpo = nodo('div', 'fila-cuerpo');

  const suya = `fila:${clave}`;
  cabeza.ariaExpanded = String(abiertasAqui.has(suya));
  cuerpo.hidden = !abiertasAqui.has(suya);
  cabeza.addEventListener('click', () => {
    const abrir = cabeza.ariaExpanded !== 'true';
    if (abrir) abiertasAqui.add(suya);
    else abiertasAqui.delete(suya);
    desplegar(cabeza, cuerpo, abrir);
  });
  return { fila: con(nodo('div', 'fila-lista fila-plegable'), cabeza, cuerpo), cuerpo };
}

export function filaPlegable(
  clave: string,
  titulo: string,
  pastilla: Quiza<Node>,
  contenido: readonly Quiza<Node>[],
): HTMLElement {
  const nombre = nodo('span', 'nombre-papel tal-cual', titulo);
  const { fila, cuerpo } = renglonQueSeAbre(clave, nombre, pastilla);
  con(cuerpo, ...contenido);
  return fila;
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
