// El título de una sección abierta se queda pegado arriba del panel mientras su sección pasa por
// debajo, con el mismo cielo detrás que se ve en ese lugar.
import { alInicio, estaPegado, ibaPegado } from '../../comun/largas.ts';
import { $, nodo } from '../nodo.ts';

const panel = () => $('#visor')!;

export const tituloDe = (seccion: Element): HTMLElement | null =>
  seccion.querySelector('.plegable-titulo');

export const estaAbierta = (seccion: Element | null): boolean =>
  seccion?.querySelector('.plegable-boton')?.ariaExpanded === 'true';

/** Lo último que cada copia del cielo copió. */
const copiado = new WeakMap<Element, string>();

/** Pone el cielo detrás de un título pegado, o lo quita. */
export function cieloDelTitulo(titulo: HTMLElement, pegado: boolean): void {
  let caja = titulo.querySelector(':scope > .titulo-cielo');
  if (!pegado) {
    caja?.remove();
    return;
  }
  const cielo = $('#cielo');
  if (!cielo) return;
  // Se mide antes de tocar nada: después habría que acomodar el panel otra vez.
  const { left } = titulo.getBoundingClientRect();
  const { top } = panel().getBoundingClientRect();
  if (!caja) {
    caja = nodo('span', 'titulo-cielo');
    caja.ariaHidden = 'true';
    caja.append(nodo('span', 'sky quieto'));
    titulo.prepend(caja);
  }
  const copia = caja.firstElementChild as HTMLElement;
  const dibujo = cielo.innerHTML;
  if (copiado.get(copia) !== dibujo) {
    copia.replaceChildren(...[...cielo.childNodes].map(pieza => pieza.cloneNode(true)));
    copiado.set(copia, dibujo);
  }
  // La copia coincide con la ventana, para que no se note dónde empieza.
  copia.style.left = `${-left}px`;
  copia.style.top = `${-(top - 1)}px`;
  copia.style.width = `${innerWidth}px`;
  copia.style.height = `${innerHeight}px`;
}

function marcar(titulo: HTMLElement, pegado: boolean): void {
  if (titulo.classList.contains('pegado') === pegado) return;
  titulo.classList.toggle('pegado', pegado);
  titulo.closest('.plegable')?.classList.toggle('con-pegado', pegado);
  cieloDelTitulo(titulo, pegado);
}

/** El cielo cambió: se vuelve a pintar detrás de cada título pegado. */
export function alPintarCielo(): void {
  for (const titulo of panel().querySelectorAll<HTMLElement>('.plegable-titulo.pegado'))
    cieloDelTitulo(titulo, true);
}

/** Corrige la marca de cada título: un salto puede pegarlo o soltarlo sin que nadie avise. */
export function repasarPegados(): void {
  const arriba = panel().getBoundingClientRect().top;
  const titulos = [...panel().querySelectorAll<HTMLElement>('.plegable-titulo')];
  const medidos = titulos.flatMap(titulo => {
    const abierta = estaAbierta(titulo.closest('.plegable'));
    if (!abierta && !titulo.classList.contains('pegado')) return [];
    const { top, bottom } = titulo.getBoundingClientRect();
    return [{ titulo, pegado: abierta && bottom > arriba && top <= arriba - 0.5 }];
  });
  for (const { titulo, pegado } of medidos) marcar(titulo, pegado);
}

let vigia: IntersectionObserver | undefined;

/** Empieza a vigilar qué títulos se pegan. */
export function montarPegados(): void {
  vigia = new IntersectionObserver(
    vistas => {
      for (const vista of vistas) {
        const titulo = vista.target as HTMLElement;
        marcar(
          titulo,
          estaAbierta(titulo.closest('.plegable')) &&
            estaPegado({
              seCruza: vista.isIntersecting,
              proporcion: vista.intersectionRatio,
              // El aviso puede llegar después de otro salto: lo que dice de su lugar ya es viejo.
              tituloArriba: titulo.getBoundingClientRect().top,
              panelArriba: vista.rootBounds?.top ?? 0,
            }),
        );
      }
    },
    { root: panel(), threshold: [0, 1] },
  );
  for (const titulo of panel().querySelectorAll('.plegable-titulo')) vigia.observe(titulo);
}

/** Lo que sigue de abrir o cerrar una sección: su título se vuelve a mirar, o se suelta. */
export function trasPlegar(seccion: Element, abierta: boolean): void {
  const titulo = tituloDe(seccion);
  if (!titulo) return;
  if (!abierta) marcar(titulo, false);
  else if (panel().contains(titulo)) {
    // Un título que ya estaba cortado al abrir no cruza ninguna orilla: se observa de nuevo.
    vigia?.unobserve(titulo);
    vigia?.observe(titulo);
  }
}

/** Cierra una sección y, si se cerró desde abajo, deja la vista en su título. */
export function cerrarDesdeAbajo(seccion: Element, cerrar: () => void): void {
  const caja = panel();
  const medir = () => ({
    seccionArriba: seccion.getBoundingClientRect().top,
    panelArriba: caja.getBoundingClientRect().top,
    scrollTop: caja.scrollTop,
  });
  const antes = medir();
  cerrar();
  if (caja.contains(seccion) && ibaPegado(antes.seccionArriba, antes.panelArriba))
    caja.scrollTo({ top: alInicio(medir()), behavior: 'instant' });
}
