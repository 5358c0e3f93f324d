// Lo que esta compu recuerda de la página. Si no se puede guardar, nada falla: se olvida al cerrarla.
import { esRegistro } from '../../nucleo/comun/formas.ts';
import type { Almacen } from '../comun/almacen.ts';
import { LLAVE as BORRADORES, llaveDe } from '../comun/borradores.ts';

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

/** Lo de la carpeta de antes con lo que ya hubiera en la de hoy, que es más nuevo. */
function juntar(antes: string, hoy: string): string {
  const [uno, otro] = [antes, hoy].map(texto => siSePuede((): unknown => JSON.parse(texto)));
  if (Array.isArray(uno) && Array.isArray(otro)) return JSON.stringify([...uno, ...otro]);
  return esRegistro(uno) && esRegistro(otro) ? JSON.stringify({ ...uno, ...otro }) : hoy;
}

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
  const enBorradores = (ruta: string) => enJson(llaveDe(ruta) ?? '');
  siSePuede(() => {
    for (const [llave, valor] of Object.entries(localStorage)) {
      const dicho = mudar(valor, llave === BORRADORES ? enBorradores : enJson);
      const suLlave = mudar(llave);
      if (suLlave === llave && dicho === valor) continue;
      const habia = suLlave === llave ? null : localStorage.getItem(suLlave);
      localStorage.setItem(suLlave, habia === null ? dicho : juntar(dicho, habia));
      if (suLlave !== llave) localStorage.removeItem(llave);
    }
  });
}
