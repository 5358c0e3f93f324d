// Lo que gasta y tarda hacer un papel, o instruirlo, de lo que se ha medido.

import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { cuantoLleva, porcentaje } from '../../../cimientos/preguntas/comun/costo.ts';
import type { CostEstimate } from '../../../cimientos/preguntas/comun/registros.ts';
import { clavePapel } from '../comun/corriendo.ts';
import type { BoardRow, PaperBoardView } from '../comun/vista.ts';

const porClave = new WeakMap<PaperBoardView, Map<string, BoardRow>>();

function renglonDe(tablero: PaperBoardView, clave: string): BoardRow | undefined {
  let todos = porClave.get(tablero);
  if (!todos) {
    todos = new Map(tablero.papeles.map(una => [clavePapel(una.rubro, una.papel), una]));
    porClave.set(tablero, todos);
  }
  return todos.get(clave);
}

/** Null mientras no se sepa nada de los papeles de esta auditoría. */
export function llevaDe({ rubro, nombre }: Pick<Papel, 'rubro' | 'nombre'>): CostEstimate | null {
  const tablero = visor?.tablero;
  if (!tablero) return null;
  const clave = clavePapel(rubro, nombre);
  return cuantoLleva(renglonDe(tablero, clave), tablero.medido, {
    despacho: tablero.despacho[clave],
    referencia: tablero.referencia,
  });
}

/** De varios papeles, lo que suele gastar cada uno; de ninguno si de alguno no se sabe. */
export function llevaCadaUno(papeles: readonly Papel[]) {
  const suyos = papeles.map(llevaDe);
  const media = (cual: 'pct' | 'cinco') => {
    const dichos = suyos.map(uno => uno?.[cual]).filter(valor => typeof valor === 'number');
    return dichos.length === papeles.length
      ? dichos.reduce((suma, valor) => suma + valor, 0) / papeles.length
      : null;
  };
  return {
    porPapel: media('pct'),
    porPapelCinco: media('cinco'),
    aprox: suyos.some(uno => uno?.aprox),
  };
}

/** Son tres asistentes, a fondo: lo que uno, y casi tres veces más. */
const DE_INSTRUIR = 3.75;

/** Null si en esta auditoría no se ha medido un papel a fondo. */
export function llevaDeInstruir(): CostEstimate | null {
  const { semanal, cinco } = visor?.tablero?.medido.max ?? {};
  if (semanal?.pct == null) return null;
  const pct = semanal.pct * DE_INSTRUIR;
  return {
    texto: `${porcentaje(pct)} de tu semana`,
    medido: true,
    aprox: false,
    pct,
    cinco: cinco?.pct == null ? null : cinco.pct * DE_INSTRUIR,
  };
}
