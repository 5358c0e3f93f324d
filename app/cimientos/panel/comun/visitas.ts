// Las visitas de una auditoría como las guarda el plugin: las que recomienda el asistente, las que se
// decidieron y cuál está abierta.
import { esRegistro, registros } from '../../nucleo/comun/formas.ts';
import { elDia } from '../../texto/comun/fecha.ts';
import { plano } from '../../texto/comun/orden.ts';
import type { Papel } from './avance.ts';

export type CualVisita = 'preliminar' | 'final';

export interface Visita {
  /** El primer mes que cubre y el último («2026-09»). */
  desde: string;
  hasta: string;
  /** El día del corte, o el del cierre. */
  corte: string | null;
  /** El día en que se hace. */
  fecha: string | null;
}

/** Un papel que va sólo en una de las visitas. */
export interface PapelDeVisita {
  rubro: string | null;
  papel: string;
  visita: CualVisita;
}

export interface Plan {
  preliminar: Visita | null;
  final: Visita | null;
  papeles: PapelDeVisita[];
  /** Cuándo se decidió, o se recomendó. */
  cuando: string | null;
}

export interface Visitas {
  recomendada: Plan | null;
  decidida: Plan | null;
  abierta: CualVisita;
  /** Alguien abrió la final antes del día que se había dicho: ese día ya no es de nada. */
  seAdelanto: boolean;
}

const texto = (valor: unknown) => (typeof valor === 'string' && valor ? valor : null);

function visitaDe(dicha: unknown): Visita | null {
  if (!esRegistro(dicha)) return null;
  const { desde, hasta, corte, cierre, fecha } = dicha;
  return {
    desde: texto(desde) ?? '',
    hasta: texto(hasta) ?? '',
    corte: texto(corte) ?? texto(cierre),
    fecha: texto(fecha),
  };
}

function planDe(dicho: unknown): Plan | null {
  if (!esRegistro(dicho)) return null;
  const papeles = registros(dicho.papeles);
  return {
    preliminar: visitaDe(dicho.preliminar),
    final: visitaDe(dicho.final),
    papeles: papeles.flatMap(({ rubro, papel, visita }) =>
      typeof papel === 'string' && (visita === 'preliminar' || visita === 'final')
        ? [{ rubro: rubro == null ? null : String(rubro), papel, visita }]
        : [],
    ),
    cuando: texto(dicho.fecha),
  };
}

export function leerVisitas(dichas: unknown): Visitas | null {
  if (!esRegistro(dichas)) return null;
  const decidida = planDe(dichas.decidida);
  const preliminar = dichas.abierta === 'preliminar' && decidida?.preliminar;
  const abrio = decidida?.preliminar && dichas.abierta === 'final' && texto(dichas.abierta_desde);
  return {
    recomendada: planDe(dichas.recomendada),
    decidida,
    // Decididas y sin ninguna marcada, va la final.
    abierta: preliminar ? 'preliminar' : 'final',
    seAdelanto: Boolean(abrio && elDia(abrio) < (decidida?.final?.fecha ?? '')),
  };
}

/** La final, mientras nadie la abre. */
export const finalPorAbrir = (visitas: Visitas | null): Visita | null =>
  visitas?.abierta === 'preliminar' ? visitas.decidida!.final : null;

interface DeQuien {
  rubro: string;
  nombre: string;
}

/** Dos papeles de distinto rubro pueden llamarse igual. */
const es = ({ rubro, papel }: Pick<PapelDeVisita, 'rubro' | 'papel'>, uno: DeQuien): boolean =>
  (rubro === null || rubro === String(uno.rubro)) && plano(papel) === plano(uno.nombre);

/** Los que van sólo en una, sin el que después salió del alcance. Con una sola visita, todos van en ella. */
export const losDeUnaSola = (
  { papeles, preliminar }: Plan,
  alcance: readonly DeQuien[],
): PapelDeVisita[] =>
  preliminar
    ? papeles.filter(una => alcance.length === 0 || alcance.some(uno => es(una, uno)))
    : [];

/** Una nota de lo que falta empieza con «Falta» o «Espera». */
const LA_FINAL = /^(?:va en|(?:le )?(?:falta|espera)(?: a)?) la visita final(?![\p{L}\d])/iu;
export const esNotaDeLaFinal = (nota = ''): boolean => LA_FINAL.test(nota.trim());

/** Si va sólo en la final mientras la que está abierta es la preliminar. */
export const vaEnLaFinal = (visitas: Visitas | null, papel: DeQuien): boolean =>
  visitas?.abierta === 'preliminar' &&
  visitas.decidida!.papeles.some(una => una.visita === 'final' && es(una, papel));

/** No es que falte hacerlo, ni le falta nada: la misma regla que `espera_la_final`, en `plugin/expediente/visitas.py`. */
export const esperaLaFinal = (papel: Papel, visitas: Visitas | null = null): boolean =>
  papel.estado === 'espera'
    ? esNotaDeLaFinal(papel.nota)
    : papel.estado === 'pendiente' && vaEnLaFinal(visitas, papel);

/** El día de la visita a la que va un papel. */
export function fechaVisitaDe(visitas: Visitas | null, papel: DeQuien): string | null {
  const plan = visitas?.decidida;
  if (!plan || visitas.seAdelanto) return null;
  const alFinal =
    visitas.abierta === 'final' ||
    plan.papeles.some(una => una.visita === 'final' && es(una, papel));
  return plan[alFinal ? 'final' : 'preliminar']?.fecha ?? null;
}
