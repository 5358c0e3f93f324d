// El guardado de la página, o uno que no guarda nada si no se puede usar.
import type { Almacen } from '../../comun/chat/detenidos.ts';

function delaPagina(): Almacen {
  try {
    return localStorage;
  } catch {
    return { getItem: () => null, setItem() {}, removeItem() {} };
  }
}

export const almacen = delaPagina();
