// Cómo se lee lo que dicen la aplicación y el asistente: sus comillas, sus citas, los espacios que no
// se parten y las palabras de hoy. Lo guardado nunca cambia, y lo que dijo alguien más tampoco.
import { alrededor, LETRA, regla } from './base.ts';
import { conLetra, sinParentesis } from './citas.ts';
import { fechasEnLetra, sinCorridas } from './corridas.ts';
import { hojasDeHoy, palabrasDeHoy } from './cotidianas.ts';

/** Prueba rápida: un texto que no la pasa se queda como está. */
const CAMBIA = new RegExp(
  [
    '[«»¶]',
    '\\(revis(?:ada|ed)',
    '\\d (?:%|[ap]\\. m\\.|d[ií]a|vez|veces)',
    'agentes? +(?:juez|jueces|redactor)|en +frío|esfuerzo +m|anclaje|diff',
    'ajustes *[›,]',
    '\\d{8}-\\d{6}',
    '\\d{4}-\\d\\d-\\d\\d',
  ].join('|'),
  'i',
);

/** Comillas inglesas en lugar de latinas; las de adentro, sencillas. */
export const normales = regla(texto => {
  if (!texto.includes('«') && !texto.includes('»')) return texto;
  let nivel = 0;
  return texto.replace(/[«»]/g, marca => {
    if (marca === '«') return ++nivel % 2 === 1 ? '“' : '‘';
    const cierre = nivel > 0 && nivel % 2 === 0 ? '’' : '”';
    nivel = Math.max(0, nivel - 1);
    return cierre;
  });
});

/** «9:31 p. m.» nunca se parte entre dos renglones. */
export const horaEntera = regla(texto =>
  texto.includes('. m.') ? texto.replace(/(\d) ([ap])\. m\./g, '$1\u00a0$2.\u00a0m.') : texto,
);

const UNIDAD = new RegExp(String.raw`(\d) (?=%|(?:d[ií]as?|vez|veces)(?![${LETRA}]))`, 'g');
/** Una cifra nunca acaba un renglón con su «%», «días» o «veces» en el siguiente. */
export const unidadEntera = regla(texto => texto.replace(UNIDAD, '$1\u00a0'));

/** Código, marcas HTML y el destino de una liga. */
const CODIGO =
  /`[^`\n]*`|<code\b[^<>]*>(?:[^<]|<(?!\/?code\b))*<\/code>|<[/!]?[a-z][^<>]*>|\]\((?:(?!\]\()[^)\n])*\)|\ue000/gi;
/** Lo que va entre comillas lo dijo o lo nombró alguien. */
const CITADO = /“(?:[^“”]|“[^“”]*”)*”|"[^"<\n]*"|\ue001/g;

const enPalabras = (prosa: string): string =>
  unidadEntera(horaEntera(fechasEnLetra(palabrasDeHoy(sinParentesis(conLetra(prosa))))));

function sinLoCitado(texto: string): string {
  const prosa = hojasDeHoy(normales(texto));
  return /["”]/.test(prosa) ? alrededor(prosa, CITADO, '\ue001', enPalabras) : enPalabras(prosa);
}

/**
 * Un texto de la aplicación o del asistente como lo lee la persona, en la pantalla y en lo que copia.
 * Su código y lo que cita entre comillas quedan como se escribieron.
 */
export const ver = regla(texto => {
  if (!CAMBIA.test(texto)) return texto;
  const dicho = sinCorridas(texto);
  return /[`<]|\]\(/.test(dicho)
    ? alrededor(dicho, CODIGO, '\ue000', sinLoCitado)
    : sinLoCitado(dicho);
});
