// Lo que contesta la fila de papeles mientras la aplicación se fotografía: no hay fila ni cuenta.

import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { CualPregunta } from '../comun/energia.ts';
import { compuChica } from '../comun/memoria/compu_chica.ts';
import { deFamilia, esPlan, type PlanId, planDe } from '../comun/plan/planes.ts';
import { vistaPlan } from '../comun/plan/vista.ts';
import type { fila } from '../comun/puente.ts';
import type { LimitsView } from '../comun/registros.ts';

/** Lo que se ve; una escena puede poner otro, y leer lo que la página pidió. */
export const foto = {
  limites: {
    cuando: new Date(2026, 9, 4, 9).getTime(),
    semana: { pct: 41, renueva: 'el 7 de octubre a las 6 p. m.' },
    cinco: { pct: 23, renueva: 'el 4 de octubre a las 2 p. m.' },
    sinCinco: false,
    sinDato: false,
    hace: null,
    ritmo: null,
  } as LimitsView | null,
  /** Es una compu con poca memoria. */
  compuChica: false,
  /** La familia de la cuenta de Claude y el tamaño que la persona escogió. */
  familia: process.env.VAREMO_FOTO_PLAN || 'max',
  elegido: null as PlanId | null,
  arrancados: [] as { llave?: string; corrida?: string }[],
  contestado: [] as { cual: CualPregunta; valor: string }[],
};

const GB = 2 ** 30;

function planClaude() {
  const { familia, elegido, limites } = foto;
  const { id, veces } = planDe(elegido ?? deFamilia(familia)?.[0] ?? 'max_5x');
  const medido = { corridas: 7, por_esfuerzo: { max: { pct: 1 }, medium: { pct: 0.5 } } };
  return vistaPlan(
    { conectado: true, metodo: 'claude.ai', plan: familia },
    elegido,
    { efectivo: { hace_papeles: veces >= 5 }, medido: id === 'max_20x' ? medido : null },
    limites,
  );
}

export const ejemplo: Respuestas<typeof fila> = {
  limites: () => foto.limites,
  arrancarYa(cual) {
    foto.arrancados.push(cual);
    return { ok: true, arranco: true };
  },
  programado: () => ({ ok: true }),
  memoriaChica: () => (foto.compuChica ? compuChica(8 * GB, 12, false) : null),
  planClaude,
  elegirPlan(id) {
    if (!esPlan(id)) return { error: 'Ese plan no existe.' };
    foto.elegido = id;
    return planClaude();
  },
  nocheEquipo: si => si,
  pila: () => true,
  responderEnergia(respuesta) {
    foto.contestado.push(respuesta);
    return true;
  },
};
