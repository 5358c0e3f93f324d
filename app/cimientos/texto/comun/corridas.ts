// Los números de corrida y las fechas de máquina, como las dice una persona.
import { LETRA } from './base.ts';
import { texto as enLetra, iso, MESES } from './fecha.ts';
import { horaDoce } from './hora.ts';

/** El papel que corrió, pegado al número: «-caja-y-bancos». */
const PAPEL = `(?:-[a-z][${LETRA}_-]*)?`;
/** Primero el código, que se queda; de él sólo sale un número de corrida que venga solo. */
const CORRIDA = new RegExp(
  String.raw`\x60(?!\d{8}-\d{6}${PAPEL}\x60)[^\x60\n]*\x60` +
    String.raw`|(\x60?)(?<![${LETRA}_/\\-])(\d{4})(\d\d)(\d\d)-(\d\d)(\d\d)(\d\d)(${PAPEL})` +
    String.raw`(?![${LETRA}_/\\-]|\.[${LETRA}])\1( *\(([^()\n]*)\))?`,
  'g',
);
const MOMENTO = new RegExp(
  `\\d[ -](?:de )?(?:${MESES.map(mes => mes.slice(0, 3)).join('|')})`,
  'i',
);
/** Habla de una corrida, y no de algo del banco que ella haya buscado. */
const DE_CORRIDA =
  /corridas?(?![a-záéíóúñ])(?:(?!referencia|rastreo|folio|dep[óo]sito|transferencia|movimiento|pago)[^.;\n])*$/i;
/** Hasta dónde atrás se busca que el texto hable de una corrida. */
const CERCA = 60;

/**
 * «La corrida 20260714-161500», que va en UTC, se lee en México «La corrida 14-jul, 10:15», o lo que diga el paréntesis
 * que la fecha. Sin la palabra ni el nombre de su papel puede ser la referencia de un banco, y se queda.
 */
export function sinCorridas(texto: string): string {
  if (!/\d{8}-\d{6}/.test(texto)) return texto;
  return texto.replace(CORRIDA, (todo, ...partes) => {
    const [, anio, mes, dia, hora, minutos, segundos, papel, parentesis = '', dentro = ''] = partes;
    const lugar: number = partes[10];
    const existe =
      MESES[mes - 1] && dia >= 1 && dia <= 31 && hora < 24 && minutos < 60 && segundos < 60;
    if (!existe) return todo;
    const antes = texto.slice(Math.max(0, lugar - CERCA), lugar);
    // El paréntesis que dice esa misma hora también es de una corrida.
    const fue = new Date(Date.UTC(anio, mes - 1, dia, hora, minutos));
    const suHora =
      MOMENTO.test(dentro) &&
      [Number(hora), fue.getHours()].some(una => dentro.includes(`${una}:${minutos}`));
    if (!papel && !suHora && !DE_CORRIDA.test(antes)) return todo;
    if (MOMENTO.test(dentro)) return dentro;
    const aLas = String(fue.getHours()).padStart(2, '0');
    return `${fue.getDate()}-${MESES[fue.getMonth()]!.slice(0, 3)}, ${aLas}:${minutos}${parentesis}`;
  });
}

const DIA = String.raw`(\d{4}-\d\d-\d\d)(?![${LETRA}_-]|\)?\.[${LETRA}])`;
/** El nombre de un archivo se queda como es, aunque su fecha vaya a la mitad. */
const SIN_ARCHIVO = String.raw`(?![^\n.,;:]{0,60}\.(?:xls|doc|pdf|csv|xml|txt|md|zip))`;
/** Después de «el», «al», dos puntos o un paréntesis; «del» sólo en un periodo. */
const FECHA = new RegExp(
  String.raw`((?<![${LETRA}_])[Dd]el )${DIA}(?= al \d{4}-)${SIN_ARCHIVO}` +
    `|((?<![${LETRA}_])[Ee]l )${DIA}` +
    String.raw`|((?<![${LETRA}_])[Aa]l |: |\()${DIA}${SIN_ARCHIVO}`,
  'g',
);

/** Una hora de máquina, con la que era aquí: «9 de octubre de 2026, 12:00 p. m.». */
const HORA_DE_MAQUINA = new RegExp(
  String.raw`(?<![${LETRA}_/-])\d{4}-\d\d-\d\dT\d\d:\d\d(?::\d\d(?:\.\d{1,6})?)?(?:Z|[+-]\d\d:\d\d)(?![${LETRA}_-])(?:\.(?=\s|$))?`,
  'g',
);

function conSuHora(dicha: string): string {
  // «p. m.» ya trae el punto con que acaba la oración.
  const fecha = new Date(dicha.replace(/\.$/, ''));
  return Number.isNaN(fecha.getTime()) ? dicha : `${enLetra(iso(fecha))}, ${horaDoce(fecha)}`;
}

/** «el 2026-11-01» se lee «el 1 de noviembre de 2026». */
export const fechasEnLetra = (texto: string): string =>
  texto.includes('-')
    ? texto.replace(HORA_DE_MAQUINA, conSuHora).replace(FECHA, (todo, ...partes) => {
        const [antes, fecha] = partes.slice(0, 6).filter(Boolean);
        return enLetra(fecha) ? antes + enLetra(fecha) : todo;
      })
    : texto;
