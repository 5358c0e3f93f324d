// Abrir y cerrar una hoja, que es un archivo de `esqueleto/hojas/`. Escape y la flecha de regreso los
// atiende la pila.
//
//   <!-- dentro de: hoja.html nombre="glosario" titulo="Glosario" -->
//
//   const hoja = hojaDe('glosario');
//   $('#glosario-boton')!.addEventListener('click', () => hoja.abrir(caja));
import { ponerOculto } from '../comunes.ts';
import { $ } from '../nodo.ts';
import { SE_ESCRIBE } from '../teclado/lugar.ts';
import { pilaHojas } from './pila.ts';

export interface Hoja {
  readonly fondo: HTMLElement;
  /** La muestra y pone el foco en ese elemento, o en su botón de cerrar. */
  abrir(enfocar?: HTMLElement): void;
  cerrar(): void;
}

/** `nombre` es el de sus partes, si no es el de la hoja. */
export function hojaDe(id: string, nombre = id): Hoja {
  const fondo = $(`#${id}`)!;
  const equis = $(`#${nombre}-cerrar`)!;
  // Quien repinta cierra la suya cada vez: si ya lo estaba, la página se queda quieta.
  const cerrar = () => ponerOculto(fondo, true);
  equis.addEventListener('click', cerrar);
  return {
    fondo,
    abrir(enfocar = equis) {
      // Si estaba abierta debajo de otra, pasa al frente.
      if (!fondo.hidden && pilaHojas.pila.tope !== id) {
        fondo.hidden = true;
        pilaHojas.alDia();
      }
      fondo.hidden = false;
      enfocar.focus();
      // En una ventana muy baja se desplaza entera: se lee desde su título, si no se va a escribir.
      if (enfocar.matches(SE_ESCRIBE)) return;
      const hoja = fondo.querySelector<HTMLElement>('.hoja')!;
      hoja.scrollTop = 0;
      // Al que quedó más abajo de lo que se ve se llega leyendo.
      const quedoAbajo = enfocar.getBoundingClientRect().top > hoja.getBoundingClientRect().bottom;
      if (quedoAbajo) hoja.focus({ preventScroll: true });
    },
    cerrar,
  };
}
