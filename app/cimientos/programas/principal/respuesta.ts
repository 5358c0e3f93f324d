// Cómo acaba un programa del plugin: con un renglón de JSON, que es su respuesta o por qué no pudo.
import { esRegistro } from '../../nucleo/comun/formas.ts';
import { sinCrudo } from '../../texto/comun/palabras.ts';

/** Por qué no pudo: la frase para la persona y, si alguien hace algo distinto con eso, su nombre. */
export interface Negativa {
  error: string;
  por: string;
}

const esNegativa = (dicho: unknown): dicho is Negativa =>
  esRegistro(dicho) &&
  typeof dicho.error === 'string' &&
  typeof dicho.por === 'string' &&
  Object.keys(dicho).length === 2;

function elUltimo(salida: string): unknown {
  const renglon = salida
    .trim()
    .split('\n')
    .findLast(uno => uno.startsWith('[') || uno.startsWith('{'));
  try {
    return renglon === undefined ? null : JSON.parse(renglon);
  } catch {
    return null;
  }
}

/** Su respuesta ya leída; null si no la dio o viene cortada. Los renglones de antes no cuentan: son su avance. */
export function ultimoJson(salida: string): unknown {
  const dicho = elUltimo(salida);
  return esNegativa(dicho) ? null : dicho;
}

/** Por qué no pudo. El que no llegó a correr, o se detuvo a medias, dice lo que haya dicho al último, sin nombre. */
export function leerNegativa(salida: string): Negativa {
  const dicho = elUltimo(salida);
  if (esNegativa(dicho)) return dicho;
  const ultimo = salida.trim().split('\n').at(-1)!.trim();
  return { error: /^[[{]/.test(ultimo) ? '' : ultimo, por: '' };
}

/** Su frase, si es para la persona; si no, la de reserva. */
export const porQueNo = (salida: string, reserva: string): string =>
  sinCrudo(leerNegativa(salida).error, reserva);
