// Un botón de una hoja que arma un archivo y tarda: quien la cierra y la vuelve a abrir ve que se sigue armando, y no lo
// pide otra vez. Si no se pudo y ahí nadie lo lee, se dice en el chat.
//
//   botonQueGuarda('boton-vidrio', 'En Word', {
//     llave: 'expediente',
//     mensaje,
//     armar: () => varemo.expedienteWord(),
//     listo: () => 'Listo: el Word quedó donde lo guardaste.',
//     noQuedo: 'El expediente no se guardó en Word.',
//   });
import type { Mensaje } from '../campos/formas.ts';
import { boton } from '../nodo.ts';
import { vecinos } from '../vecinos.ts';
import { enEspera } from './espera.ts';

const NO_SE_ARMO = { error: 'No se pudo armar; intenta otra vez.' };

interface QueGuarda<T> {
  /** De qué es, para hallarlo al abrir la hoja otra vez. */
  llave: string;
  mensaje: Mensaje;
  armar: () => Promise<T | { cancelado: true } | { error: string }>;
  /** Lo que se dice mientras. */
  espera?: string;
  listo: (hecho: T) => string;
  /** Lo que se dice antes de la razón a quien ya cerró la hoja. */
  noQuedo: string;
}

/** Lo que se está armando, con el botón y el renglón que hoy lo dicen. */
const armando = new Map<string, { dice: Mensaje; yaContesto: () => void }>();

export function botonQueGuarda<T extends { ok: true }>(
  clase: string,
  rotulo: string,
  { llave, mensaje, armar, espera = 'Armándolo…', listo, noQuedo }: QueGuarda<T>,
): HTMLButtonElement {
  const seArma = () => {
    armando.set(llave, { dice: mensaje, yaContesto: enEspera(suyo) });
    mensaje.decir(espera);
  };
  const suyo = boton(clase, rotulo, async () => {
    const siYaSeFue = vecinos.paraDecirDespues?.();
    seArma();
    const hecho = await armar().catch(() => NO_SE_ARMO);
    const { dice, yaContesto } = armando.get(llave)!;
    armando.delete(llave);
    yaContesto();
    if ('ok' in hecho) dice.decir(listo(hecho));
    else if ('cancelado' in hecho) dice.decir('');
    else if (dice.renglon.checkVisibility()) dice.decir(hecho.error, true);
    else siYaSeFue?.(`${noQuedo} ${hecho.error}`);
  });
  if (armando.has(llave)) seArma();
  return suyo;
}
