// Pedirle al asistente que califique lo que terminó. Cada corrida se pide sola una vez.

import type { Papel, Rubro } from '../../../cimientos/panel/comun/avance.ts';
import { nombrar } from '../../../cimientos/panel/comun/estados.ts';
import { citado } from '../../../cimientos/texto/comun/comillas.ts';
import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';
import { SOLA_NO, seCorto } from './cortada.ts';

/** Lo que va bajo la burbuja de lo que nadie picó. */
export const LO_PIDIO = 'Lo pidió Varemo solo, al terminar el papel';

export const porPedir = (papeles: readonly Papel[], pedidas: Iterable<string>): Papel[] => {
  const ya = new Set(pedidas);
  return papeles.filter(
    ({ estado, corrida }) =>
      estado === 'por_calificar' && corrida && !ya.has(corrida) && !ya.has(SOLA_NO + corrida),
  );
};

/** Para que no califique dos veces lo que ya calificaba, ni dé por hecho lo que se cortó. */
function loPideSola(papeles: readonly Papel[]): string {
  const varios = papeles.length > 1;
  const noRepitas = (son: boolean) =>
    son
      ? 'si ya los estás calificando o ya los calificaste, no lo repitas.'
      : 'si ya lo estás calificando o ya lo calificaste, no lo repitas.';
  const otraVez = papeles.filter(seCorto);
  if (otraVez.length === 0)
    return ` Lo pide Varemo solo, al terminar ${varios ? 'los papeles' : 'el papel'}: ${noRepitas(varios)}`;
  const demas = papeles.length - otraVez.length;
  const cuales =
    otraVez.length === 1
      ? `la calificación de ${nombrar(otraVez)} se cortó de golpe y no terminó; hazla otra vez, completa, aunque ya la hubieras empezado.`
      : `las calificaciones de ${nombrar(otraVez)} se cortaron de golpe y no terminaron; hazlas otra vez, completas, aunque ya las hubieras empezado.`;
  const resto =
    demas > 0 ? ` ${demas === 1 ? 'Del otro' : 'De los otros'}: ${noRepitas(demas > 1)}` : '';
  return ` Lo pide Varemo solo: ${cuales}${resto}`;
}

export interface PedidoDeCalificar {
  /** Lo que recibe el asistente. */
  texto: string;
  /** Lo que muestra la burbuja. */
  visible: string;
}

/** `sola`: la aplicación lo pide sin que nadie pique nada. */
export function mensajeCalificar(
  papeles: readonly Papel[],
  rubros: readonly Rubro[],
  { sola = false } = {},
): PedidoDeCalificar {
  const cola = sola ? loPideSola(papeles) : '';
  const [uno, ...otros] = papeles as readonly [Papel, ...Papel[]];
  if (otros.length === 0) {
    const rubro = rubros.find(({ clave }) => String(clave) === String(uno.rubro))?.nombre;
    return {
      texto: `Califica el papel “${uno.nombre}” del rubro ${uno.rubro}${rubro ? ` (${rubro})` : ''}: ya terminó.${cola}`,
      visible: `Califica ${citado(uno.nombre)}, que ya terminó.`,
    };
  }
  const cuales = papeles.map(({ nombre, rubro }) => `“${nombre}” del rubro ${rubro}`);
  return {
    texto: `Califica los papeles que ya terminaron: ${enumerar(cuales)}.${cola}`,
    visible: `Califica ${nombrar(papeles)}, que ya terminaron.`,
  };
}
