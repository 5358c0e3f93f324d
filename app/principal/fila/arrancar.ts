// «Arrancar ya»: un papel de la fila arranca una vez, aunque falte memoria.
import type { fila, LoQueArranco } from '../../comun/fila/puente.ts';
import { esRegistro } from '../../comun/nucleo/formas.ts';
import type { Respuestas } from '../../comun/puente/tabla.ts';
import { ultimoJson } from '../programas/respuesta.ts';
import type { CorrerPrograma } from '../programas/tipos.ts';

const LLAVE = /^[\w.~-]{1,200}$/;
const CORRIDA = /^[\w.-]{1,160}$/;

interface Piezas {
  programa: CorrerPrograma;
  /** La carpeta de trabajo de la auditoría abierta. */
  abierta: () => string | null;
}

export const crearArrancar = ({
  programa,
  abierta,
}: Piezas): Pick<Respuestas<typeof fila>, 'arrancarYa'> => ({
  async arrancarYa(cual) {
    const dicho = (valor: unknown, forma: RegExp) =>
      typeof valor === 'string' && forma.test(valor) ? valor : null;
    const llave = dicho(cual?.llave, LLAVE);
    const corrida = dicho(cual?.corrida, CORRIDA);
    const trabajo = abierta();
    if (!llave && !(corrida && trabajo))
      return { ok: false, error: 'Ese papel ya no está en la fila.' };
    const { salida } = llave
      ? await programa('fila.py', ['ya', '--llave', llave, '--json'])
      : await programa('fila.py', ['ya', '--corrida', corrida!, '--json'], { cwd: trabajo! });
    const respuesta = ultimoJson(salida);
    return esRegistro(respuesta)
      ? (respuesta as unknown as LoQueArranco)
      : { ok: false, error: 'No se pudo arrancar: intenta otra vez.' };
  },
});
