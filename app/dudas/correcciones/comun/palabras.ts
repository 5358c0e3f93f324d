// Lo que el panel dice de lo que espera a quien decide, y de cómo les va a los avisos del asistente.
import type { WarningTypeStats } from './panel.ts';
import { aQuienDecide } from './quien.ts';

type Esperan = 'socio' | 'encargado' | 'los dos';

/** A quién esperan todas, si `diarias` son de todos los días. */
export function aQuienEsperan(todas: number, diarias: number): Esperan {
  if (diarias === 0) return 'socio';
  return diarias === todas ? 'encargado' : 'los dos';
}

export const alQueEsperan = (a: Esperan): string =>
  a === 'los dos' ? 'al socio y al encargado' : aQuienDecide(a);

/** El aviso de arriba: su título ya dice cuántas son, y a quién esperan o como qué las decide quien mira. */
export function avisoDeLoQueEspera(
  n: number,
  a: Esperan,
  decideAqui: boolean,
): { titulo: string; texto: string } {
  const una = n === 1;
  if (decideAqui)
    return {
      titulo: una ? `Te espera una decisión como ${a}` : `Te esperan ${n} decisiones como ${a}`,
      texto:
        'Lo que alguien insistió sin fundamento contra un aviso del asistente. No detiene lo demás.',
    };
  const aplica = una ? 'No se aplica' : 'No se aplican';
  const decida = a === 'los dos' ? 'decidan' : 'decida';
  return {
    titulo: `${una ? 'Una corrección espera' : `${n} correcciones esperan`} ${alQueEsperan(a)}`,
    texto:
      `Alguien insistió sin fundamento contra un aviso del asistente. ${aplica} hasta que ${decida}, desde su ` +
      'cuenta; lo demás sigue.',
  };
}

/** Quien trabaja por su cuenta no espera a nadie: la resuelve él. */
export const avisoSinDespacho = (n: number): { titulo: string; texto: string } => ({
  titulo: n === 1 ? 'Algo se insistió sin fundamento' : `${n} cosas se insistieron sin fundamento`,
  texto: 'No se aplica, y el informe no se fecha hasta que lo retires o traigas su fundamento.',
});

/** A quién espera, para quien no la decide. */
export function aQuienEspera(laPrueba: boolean, alEncargado: boolean): string {
  if (laPrueba) return 'Espera la prueba del cliente';
  return alEncargado ? 'Espera al encargado' : 'Espera al socio';
}

function cuantosFalsos(n: number): string {
  if (n === 0) return 'ninguno fue falso';
  return `${n === 1 ? '1 fue falso' : `${n} fueron falsos`} (la persona tenía razón)`;
}

export function comoVaElAviso(aviso: WarningTypeStats): string {
  const { avisos, sostenidos, con_desenlace, falsos } = aviso;
  const cuantos = avisos === 1 ? '1 aviso' : `${avisos} avisos`;
  const luego =
    con_desenlace > 0
      ? `De ${con_desenlace} ya se supo quién tenía razón: ${cuantosFalsos(falsos)}.`
      : 'Todavía no se sabe quién tenía razón en ninguno.';
  const sostuvo =
    sostenidos > 0
      ? `en ${sostenidos} la persona no se quedó con él (trajo su fundamento o insistió)`
      : 'nadie insistió ni trajo un fundamento';
  return `${cuantos}; ${sostuvo}. ${luego}`;
}
