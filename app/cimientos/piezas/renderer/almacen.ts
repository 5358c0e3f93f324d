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

/**
 * La auditoría cambió de carpeta: lo que la persona dejó escrito en ella, guardado con la de antes, sigue siendo suyo. Una
 * carpeta que sólo empieza igual es de otra.
 */
export function mudarLoGuardado(deAntes: string, carpeta: string): void {
  const mudar = (texto: string, decir = (ruta: string) => ruta) => {
    const literal = decir(deAntes).replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
    const suya = new RegExp(`(?<=^|[:|"])${literal}(?=$|[|"]|//\\d{4})`, 'g');
    return texto.replace(suya, () => decir(carpeta));
  };
  const enJson = (ruta: string) => JSON.stringify(ruta).slice(1, -1);
  siSePuede(() => {
    for (const [llave, valor] of Object.entries(localStorage)) {
      const [suLlave, dicho] = [mudar(llave), mudar(valor, enJson)];
      if (suLlave === llave && dicho === valor) continue;
      localStorage.setItem(suLlave, dicho);
      if (suLlave !== llave) localStorage.removeItem(llave);
    }
  });
}
