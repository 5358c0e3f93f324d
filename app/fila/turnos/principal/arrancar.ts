// «Arrancar ya»: un papel de la fila arranca una vez, aunque falte memoria.

import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { LIMITE_MS } from '../../../cimientos/programas/principal/preguntar.ts';
import { ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { CorrerPrograma } from '../../../cimientos/programas/principal/tipos.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { fila, LoQueArranco } from '../comun/puente.ts';

const LLAVE = /^[\w.~-]{1,200}$/;
const CORRIDA = /^[\w.-]{1,160}$/;

interface Piezas {
  programa: CorrerPrograma;
  /** Esa carpeta es la de una auditoría de esta compu. */
  conocida: (trabajo: unknown) => boolean;
  alArrancar: (cual: { llave: string | null; corrida: string | null }) => void;
}

export const crearArrancar = ({
  programa,
  conocida,
  alArrancar,
}: Piezas): Pick<Respuestas<typeof fila>, 'arrancarYa'> => ({
  async arrancarYa(cual) {
    const dicho = (valor: unknown, forma: RegExp) =>
      typeof valor === 'string' && forma.test(valor) ? valor : null;
    const de = { llave: null, corrida: null, trabajo: null, ...cual };
    const llave = dicho(de.llave, LLAVE);
    const corrida = dicho(de.corrida, CORRIDA);
    if (!llave && !(corrida && conocida(de.trabajo)))
      return { ok: false, error: 'Ese papel ya no está en la fila.' };
    const { salida, sinLinux } = llave
      ? await programa('fila.py', ['ya', '--llave', llave, '--json'], { limite: LIMITE_MS })
      : await programa('fila.py', ['ya', '--corrida', corrida!, '--json'], {
          cwd: de.trabajo!,
          limite: LIMITE_MS,
        });
    const respuesta = ultimoJson(salida);
    if (esRegistro(respuesta) && respuesta.arranco === true) alArrancar({ llave, corrida });
    return esRegistro(respuesta)
      ? (respuesta as unknown as LoQueArranco)
      : { ok: false, error: sinLinux ? salida : 'No se pudo arrancar: intenta otra vez.' };
  },
});
