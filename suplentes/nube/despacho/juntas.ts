// Qué compus llevan juntas una auditoría. Que una diga que la lleva la pone en la lista, y nada más: lo comprueba con las
// señas que sólo están en la carpeta de su equipo o en la de trabajo, donde cada compu deja la suya. De ellas, aquí sólo
// quedan las huellas.
import { type Despacho, huellaDeSecreto } from '../datos.ts';
import { sigueEntrando } from './papel.ts';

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

const deEseAnio = (juntas: readonly Junta[] = [], { empresa, ejercicio }: DeCual): Junta[] =>
  juntas.filter(una => una.empresa === empresa && una.ejercicio === ejercicio);

const seConocen = (una: Junta, otra: Junta): boolean =>
  una.quienes.some(quien => otra.quienes.includes(quien));

/** La compu que trae una seña de las que ya se sabían entra con ellas; la que no, queda aparte, con lo suyo. */
export function juntar(despacho: Despacho, cual: DeCual, compu: string, senas: unknown): void {
  const dichas = Array.isArray(senas) ? senas.filter(esSena).slice(0, SENAS) : [];
  const suyas = [compu, ...dichas.map(huellaDeSecreto)];
  const [primera, ...demas] = deEseAnio(despacho.juntas, cual).filter(({ quienes }) =>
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

/** Lo que dicen de ella las compus que la llevan y todavía entran. */
const loQueDicen = (despacho: Despacho, { empresa, ejercicio, quienes }: Junta) =>
  quienes.flatMap(quien => {
    const compu = despacho.compus[quien];
    const suyas = compu && sigueEntrando(despacho, compu) ? compu.auditorias : [];
    return (suyas ?? []).filter(una => una.huella === empresa && una.ejercicio === ejercicio);
  });

const sigueAbierta = (despacho: Despacho, una: Junta): boolean => {
  const dichas = loQueDicen(despacho, una);
  return dichas.length > 0 && !dichas.some(({ cerrada }) => cerrada);
};

/**
 * Las que son la auditoría de esa empresa, año con año: la que se anunció primero y cada una donde sigue alguien de las de antes.
 * La que otros empiezan aparte lo es sólo si ya nadie lleva abierta ninguna de ésas: quien la llevaba cerró su legajo, la quitó
 * o se fue.
 */
function lasDeLaEmpresa(despacho: Despacho, empresa: string): Junta[] {
  const todas = (despacho.juntas ?? []).filter(una => una.empresa === empresa);
  const suyas: Junta[] = [];
  let sigue = todas[0];
  while (sigue) {
    suyas.push(sigue);
    const demas = todas.filter(una => !suyas.includes(una));
    sigue = demas.find(una => suyas.some(otra => seConocen(una, otra)));
    if (!sigue && !suyas.some(una => sigueAbierta(despacho, una)))
      sigue = demas.find(una => sigueAbierta(despacho, una));
  }
  return suyas;
}

/** Las de ese año que son de la empresa, en orden; si ninguna, las que haya. */
function lasDeEseAnio(despacho: Despacho, cual: DeCual): Junta[] {
  const suyas = deEseAnio(lasDeLaEmpresa(despacho, cual.empresa), cual);
  return suyas.length > 0 ? suyas : deEseAnio(despacho.juntas, cual);
}

/** Quienes de verdad llevan la de ese año: la primera que alguien todavía sigue. */
export function laDeVerdad(despacho: Despacho, cual: DeCual): Junta | undefined {
  const suyas = lasDeEseAnio(despacho, cual);
  return suyas.find(una => loQueDicen(despacho, una).length > 0) ?? suyas[0];
}

/** Un año que alguien agregó aparte no dice nada de la empresa. */
export const esDeLaEmpresa = (despacho: Despacho, cual: DeCual): boolean =>
  deEseAnio(lasDeLaEmpresa(despacho, cual.empresa), cual).length > 0;

export const laLlevaDeVerdad = (despacho: Despacho, cual: DeCual, compu: string | null): boolean =>
  laDeVerdad(despacho, cual)?.quienes.includes(compu ?? '') === true;

/** También si la llevó antes de que otros la empezaran de nuevo. */
export const laLlevo = (despacho: Despacho, cual: DeCual, compu: string): boolean =>
  lasDeEseAnio(despacho, cual).some(({ quienes }) => quienes.includes(compu));

/** Si esa compu es de las que llevan la auditoría de esa empresa, cualquiera de sus años. */
export const esDeLasSuyas = (despacho: Despacho, empresa: string, compu: string): boolean =>
  lasDeLaEmpresa(despacho, empresa).some(una => laLlevaDeVerdad(despacho, una, compu));

/** Las que la llevan junto con esa compu, y ella. */
export const lasQueVanCon = (despacho: Despacho, cual: DeCual, compu: string): readonly string[] =>
  deEseAnio(despacho.juntas, cual).find(({ quienes }) => quienes.includes(compu))?.quienes ?? [];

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
