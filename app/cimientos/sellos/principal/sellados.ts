// Los sellos de una auditoría que sí puso una persona. El plugin los escribe y los lee igual
// (`plugin/expediente/sellos.py`).
import { createHmac, timingSafeEqual } from 'node:crypto';
import { esRegistro } from '../../nucleo/comun/formas.ts';
import type { Sello } from '../comun/aprobados.ts';

const FIN = ', "sello": "';

const esDe = (llave: string, dicho: string, sello: string): boolean => {
  const suyo = createHmac('sha256', Buffer.from(llave, 'hex')).update(dicho).digest();
  const dado = Buffer.from(sello, 'hex');
  return dado.length === suyo.length && timingSafeEqual(dado, suyo);
};

/** Uno que no lleva la llave puede decir cualquier cosa. */
function leer(dicho: string): Sello[] {
  try {
    const leido: unknown = JSON.parse(`${dicho}}`);
    return esRegistro(leido) && esRegistro(leido.que) ? [leido as unknown as Sello] : [];
  } catch {
    return [];
  }
}

/** Sin llaves, mientras no se alcanzan, todos como están escritos. */
export function sellosBuenos(texto: string, llaves: readonly string[] | null): Sello[] {
  return texto.split('\n').flatMap(renglon => {
    const donde = renglon.lastIndexOf(FIN);
    if (donde < 0 || !renglon.endsWith('"}')) return [];
    const [dicho, sello] = [renglon.slice(0, donde), renglon.slice(donde + FIN.length, -2)];
    return !llaves || llaves.some(una => esDe(una, dicho, sello)) ? leer(dicho) : [];
  });
}
