// Lo que esta compu recuerda de la página. Si no se puede guardar, nada falla: se olvida al cerrarla.
import type { Almacen } from '../comun/almacen.ts';

function siSePuede<T>(hacer: () => T): T | null {
  try {
    return hacer();
  } catch {
    return null;
  }
}

export const almacen: Almacen = {
  getItem: llave => siSePuede(() => localStorage.getItem(llave)),
  setItem: (llave, valor) => void siSePuede(() => localStorage.setItem(llave, valor)),
  removeItem: llave => void siSePuede(() => localStorage.removeItem(llave)),
};
