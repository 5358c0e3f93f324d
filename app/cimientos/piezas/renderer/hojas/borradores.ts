// Lo que se escribe en una hoja y no se manda regresa al abrirla otra vez.
import { AVISO, almacenDe, guardar, quitar, traer } from '../../comun/borradores.ts';

function guardado(): Storage | null {
  try {
    return localStorage;
  } catch {
    return null;
  }
}

const almacen = almacenDe(guardado());

export interface ConBorrador {
  /** Al abrir la hoja: pone en la caja lo que se quedó sin mandar, y lo dice en `mensaje`. */
  traer(mensaje?: HTMLElement | null): void;
  /** Ya se mandó. La llave de entonces, si mientras tanto la hoja pudo pasar a otra cosa. */
  quitar(llave?: string | null): void;
}

/**
 * Recuerda lo que se escribe en una caja, a cada tecla. `llave` dice de qué es el texto en ese
 * momento (con `llaveDe`); sin llave no se guarda nada.
 */
export function conBorrador(
  caja: HTMLTextAreaElement | HTMLInputElement,
  llave: () => string | null,
): ConBorrador {
  caja.addEventListener('input', () => guardar(almacen, llave(), caja.value));
  return {
    traer(mensaje) {
      caja.value = traer(almacen, llave());
      if (!mensaje) return;
      mensaje.classList.remove('es-error');
      mensaje.textContent = caja.value && AVISO;
    },
    quitar: (cual = llave()) => void quitar(almacen, cual),
  };
}
