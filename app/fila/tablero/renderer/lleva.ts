// Lo que gasta y tarda hacer un papel, o instruirlo, de lo que se ha medido.

import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import { deOtrosEnElReparto } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { preguntaDeTanda } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { cuantoLleva, porcentaje, SIN_MEDIR } from '../../../cimientos/preguntas/comun/costo.ts';
import { POR_USO } from '../../../cimientos/preguntas/comun/limite.ts';
import type { ActionQuestion, CostEstimate } from '../../../cimientos/preguntas/comun/registros.ts';
import { conMinuscula } from '../../../cimientos/texto/comun/fecha.ts';
import { clavePapel } from '../comun/corriendo.ts';
import { REVISOR } from '../comun/gasto.ts';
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
  const suyo = cuantoLleva(renglonDe(tablero, clave), tablero.medido, {
    despacho: tablero.despacho[clave],
    referencia: tablero.referencia,
  });
  if (!tablero.porUso) return suyo;
  const [tarda] = suyo.texto.split(' · ');
  return { ...suyo, texto: `${tarda} · ${POR_USO}`, pct: null, cinco: null };
}

/** Con su revisión, que tarda y gasta casi lo mismo: es lo que de verdad se lleva pedirlo. */
function llevaConSuRevision(papel: Pick<Papel, 'rubro' | 'nombre'>): CostEstimate | null {
  const suyo = llevaDe(papel);
  const deHoy = visor?.tablero && renglonDe(visor.tablero, clavePapel(papel.rubro, papel.nombre));
  // El que nunca ha corrido pasa con el asistente revisor.
  if (!suyo || suyo.texto === SIN_MEDIR || deHoy?.revisor === false) return suyo;
  const conSuRevision = (puntos: number | null) => puntos && puntos * (1 + REVISOR);
  return {
    ...suyo,
    texto: `${suyo.texto}; su revisión, casi otro tanto`,
    pct: conSuRevision(suyo.pct),
    cinco: conSuRevision(suyo.cinco),
  };
}

/** De uno solo, si cabe en lo que queda de las 5 horas lo dice el papel: su revisión sigue cuando se renueven. */
export function llevaHacerlo(papel: Pick<Papel, 'rubro' | 'nombre'>): CostEstimate | null {
  const suyo = llevaConSuRevision(papel);
  return suyo && { ...suyo, cinco: llevaDe(papel)!.cinco };
}

/** De varios papeles, lo que suele gastar cada uno con su revisión; de ninguno si de alguno no se sabe. */
function llevaCadaUno(papeles: readonly Papel[]) {
  const suyos = papeles.map(llevaConSuRevision);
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

/** La pregunta de hacerlos todos de una vez. */
export function preguntaHacerlos(
  papeles: readonly Papel[],
  { que, visible }: { que: string; visible: string },
): ActionQuestion {
  const pregunta = preguntaDeTanda(
    { n: papeles.length, que: `${que}, cada uno con su revisión`, ...llevaCadaUno(papeles) },
    { boton: `Hacer los ${papeles.length}`, visible },
  );
  return { ...pregunta, texto: `${deOtrosEnElReparto(papeles)} ${pregunta.texto}`.trim() };
}

/** Corregirlo sólo cambia lo que halló su revisión: nunca se ha medido aparte, y no llega a hacerlo otra vez. */
export function llevaCorregirlo(papel: Pick<Papel, 'rubro' | 'nombre'>): CostEstimate | null {
  const suyo = llevaDe(papel);
  if (!suyo || suyo.texto === SIN_MEDIR) return suyo;
  const texto = `Menos que hacerlo completo (${conMinuscula(suyo.texto)})`;
  return { ...suyo, texto, pct: null, cinco: null };
}

/** Son tres asistentes, a fondo: lo que uno, y casi tres veces más. */
const DE_INSTRUIR = 3.75;

/** Null si en esta auditoría no se ha medido un papel a fondo. */
export function llevaDeInstruir(): CostEstimate | null {
  const { medido, porUso } = visor?.tablero ?? {};
  const { semanal, cinco } = medido?.max ?? {};
  if (semanal?.pct == null || porUso) return null;
  const pct = semanal.pct * DE_INSTRUIR;
  return {
    texto: `${porcentaje(pct)} de tu semana`,
    medido: true,
    aprox: false,
    pct,
    cinco: cinco?.pct == null ? null : cinco.pct * DE_INSTRUIR,
  };
}
