// Qué compus llevan juntas una auditoría. Que una diga que la lleva la pone en la lista, y nada más: lo comprueba con las
// señas que sólo están en la carpeta de su equipo o en la de trabajo, donde cada compu deja la suya. De ellas, aquí sólo
// quedan las huellas.
import { type Despacho, huellaDeSecreto } from '../datos.ts';

declare module '../datos.ts' {
  interface Despacho {
    /** En el orden en que cada una se anunció por primera vez, por el reloj de la nube. */
    juntas?: Junta[];
  }
}

export interface Junta {
  empresa: string;
  ejercicio: string;
  /** Sus compus, también las que ya no entran, y las huellas de sus señas. */
  quienes: string[];
}

export type DeCual = Pick<Junta, 'empresa' | 'ejercicio'>;

const esSena = (dicha: unknown): dicha is string =>
  typeof dicha === 'string' && /^[0-9a-f]{32,64}$/.test(dicha);
/** Las compus de una auditoría son unas cuantas, y cada una deja una. */
const SENAS = 200;

const deEse = ({ juntas = [] }: Despacho, { empresa, ejercicio }: DeCual): Junta[] =>
  juntas.filter(una => una.empresa === empresa && una.ejercicio === ejercicio);

const seConocen = (una: Junta, otra: Junta): boolean =>
  una.quienes.some(quien => otra.quienes.includes(quien));

/** La compu que trae una seña de las que ya se sabían entra con ellas; la que no, queda aparte, con lo suyo. */
export function juntar(despacho: Despacho, cual: DeCual, compu: string, senas: unknown): void {
  const dichas = Array.isArray(senas) ? senas.filter(esSena).slice(0, SENAS) : [];
  const suyas = [compu, ...dichas.map(huellaDeSecreto)];
  const [primera, ...demas] = deEse(despacho, cual).filter(({ quienes }) =>
    quienes.some(quien => suyas.includes(quien)),
  );
  const { empresa, ejercicio } = cual;
  const una = primera ?? { empresa, ejercicio, quienes: [] };
  const otras = (despacho.juntas ?? []).filter(otra => !demas.includes(otra));
  despacho.juntas = primera ? otras : [...otras, una];
  una.quienes = [
    ...new Set([...una.quienes, ...demas.flatMap(({ quienes }) => quienes), ...suyas]),
  ];
}

/**
 * Las de esa empresa que son la misma auditoría, año con año: la que se anunció primero, y cada una de las siguientes donde
 * sigue alguien de las de antes.
 */
function lasQueSiguieron({ juntas = [] }: Despacho, empresa: string): Junta[] {
  const suyas: Junta[] = [];
  for (const una of juntas)
    if (una.empresa === empresa && (!suyas[0] || suyas.some(otra => seConocen(una, otra))))
      suyas.push(una);
  return suyas;
}

/** Quienes de verdad llevan la de ese año; si nadie de antes la siguió, quienes la empezaron. */
export function laDeVerdad(despacho: Despacho, cual: DeCual): Junta | undefined {
  const [primera, ...otras] = deEse(despacho, cual);
  if (otras.length === 0) return primera;
  const siguieron = lasQueSiguieron(despacho, cual.empresa);
  return [primera, ...otras].find(una => siguieron.includes(una!)) ?? primera;
}

/** Un año que alguien agregó aparte no dice nada de la empresa. */
export const esDeLaEmpresa = (despacho: Despacho, cual: DeCual): boolean =>
  lasQueSiguieron(despacho, cual.empresa).some(({ ejercicio }) => ejercicio === cual.ejercicio);

/** Si esa compu es de las que llevan la auditoría de esa empresa, cualquiera de sus años. */
export const esDeLasSuyas = (despacho: Despacho, empresa: string, compu: string): boolean =>
  lasQueSiguieron(despacho, empresa).some(({ quienes }) => quienes.includes(compu));

export const laLlevaDeVerdad = (despacho: Despacho, cual: DeCual, compu: string | null): boolean =>
  laDeVerdad(despacho, cual)?.quienes.includes(compu ?? '') === true;

/** Las que la llevan junto con esa compu, y ella. */
export const lasQueVanCon = (despacho: Despacho, cual: DeCual, compu: string): readonly string[] =>
  deEse(despacho, cual).find(({ quienes }) => quienes.includes(compu))?.quienes ?? [];

/** Si esas dos compus llevan juntas algún año de esa empresa. */
export const seAcompanan = (
  { juntas = [] }: Despacho,
  empresa: string,
  una: string,
  otra: string,
): boolean =>
  juntas.some(
    junta =>
      junta.empresa === empresa && junta.quienes.includes(una) && junta.quienes.includes(otra),
  );
