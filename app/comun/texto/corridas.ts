// Los números de corrida y las fechas de máquina, como las dice una persona.
import { LETRA } from './base.ts';
import { MESES } from './fecha.ts';

const CORRIDA = new RegExp(
  String.raw`(\x60|<code\b[^<>]*>)?(?<![${LETRA}_/\\-])` +
    String.raw`\d{4}(\d\d)(\d\d)-(\d\d)(\d\d)\d\d(?:-[${LETRA}_-]*[${LETRA}_])?` +
    String.raw`(?![${LETRA}_/\\-]|\.[${LETRA}])(\x60|</code>)?( *\(([^()\n]*)\))?`,
  'g',
);

/** «20260714-101500» se lee «14-jul, 10:15», o lo que diga el paréntesis que lo explica. */
export function sinCorridas(texto: string): string {
  if (!texto.includes('-')) return texto;
  return texto.replace(
    CORRIDA,
    (todo, abre = '', mes, dia, hora, minutos, cierra = '', parentesis = '', dentro = '') => {
      if (!MESES[mes - 1] || dia < 1 || dia > 31) return todo;
      const explicada = /\d/.test(dentro);
      const dicha = explicada
        ? dentro
        : `${Number(dia)}-${MESES[mes - 1]!.slice(0, 3)}, ${hora}:${minutos}`;
      const suelta = Boolean(abre) === Boolean(cierra);
      return (suelta ? dicha : abre + dicha + cierra) + (explicada ? '' : parentesis);
    },
  );
}

const FECHA = new RegExp(
  String.raw`(?<![${LETRA}_])el (\d{4})-(0[1-9]|1[0-2])-(0[1-9]|[12]\d|3[01])` +
    String.raw`(?![${LETRA}_-]|\.[${LETRA}])`,
  'g',
);

/** «el 2026-11-01» se lee «el 1 de noviembre de 2026». */
export const fechasEnLetra = (texto: string): string =>
  texto.includes('-')
    ? texto.replace(FECHA, (_, ano, mes, dia) => `el ${Number(dia)} de ${MESES[mes - 1]} de ${ano}`)
    : texto;
