// Un pendiente, para platicarlo aparte: lo que su asistente recibe de él.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { Asuntos, PendienteAbierto } from '../../platicas/principal/asunto.ts';

/** Lo que cabe en una variable de Windows. */
const TOPE_VARIABLE = 30_000;
const LARGO = 2000;

const corto = (texto: unknown): unknown =>
  typeof texto === 'string' && texto.length > LARGO ? `${texto.slice(0, LARGO - 1)}…` : texto;

/** Lo que se escribió de él desde otra compu, sin que un mensaje largo deje fuera a los demás. */
function aDistanciaDe(dichos: unknown): unknown[] {
  if (!Array.isArray(dichos)) return [];
  return dichos
    .filter(uno => esRegistro(uno) && uno.texto)
    .map(uno => ({
      ...uno,
      texto: corto(uno.texto),
      ...(esRegistro(uno.respuesta) && {
        respuesta: { ...uno.respuesta, texto: corto(uno.respuesta.texto) },
      }),
    }));
}

/** El pendiente completo en un texto; si no cabe, se van primero los mensajes más viejos. */
export function paraLaPlatica(
  pendiente: PendienteAbierto & { platica_socio?: unknown },
  { conversacion, tope = TOPE_VARIABLE }: { conversacion: string; tope?: number },
): string {
  const { platica_socio, ...suyo } = pendiente;
  const dichos = aDistanciaDe(platica_socio);
  for (let antes = 0; antes <= dichos.length; antes++) {
    const a_distancia = dichos.slice(antes);
    const texto = JSON.stringify({
      ...suyo,
      conversacion,
      a_distancia,
      ...(antes > 0 && { a_distancia_antes: antes }),
    });
    if (texto.length <= tope) return texto;
  }
  const { id, titulo } = pendiente;
  return JSON.stringify({
    id,
    titulo,
    conversacion,
    a_distancia: [],
    a_distancia_antes: dichos.length,
  });
}

export const pendientesParaPlaticar = ({
  programa,
}: Pick<Base, 'programa'>): NonNullable<Asuntos['pendientes']> => ({
  async abierto(trabajo, id) {
    const { codigo, salida } = await programa('pendientes.py', ['ver', `--id=${id}`, '--json'], {
      cwd: trabajo,
    });
    const dichos = codigo === 0 ? ultimoJson(salida) : null;
    if (!Array.isArray(dichos)) throw new Error('no se supo si ese pendiente sigue abierto');
    const [suyo] = dichos;
    return esRegistro(suyo) && suyo.estado === 'abierta' ? (suyo as never) : null;
  },
  paraLaPlatica,
});
