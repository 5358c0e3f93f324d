// Todo lo que se lee en la ventana pasa por aquí: comillas, citas, espacios que no se parten y
// palabras de todos los días. Lo guardado nunca cambia.
import { LETRA, regla } from './base.ts';
import { conLetra, sinParentesis } from './citas.ts';
import { alDia } from './cotidianas.ts';

/** Prueba rápida: un texto que no la pasa se queda como está. */
export const CAMBIA = new RegExp(
  [
    '[«»¶]',
    '\\(revis(?:ada|ed)',
    '\\d (?:%|[ap]\\. m\\.|d[ií]a|vez|veces)',
    'juez|jueces|agente|frío|esfuerzo|anclaje|porter|regresi|redactor|diff',
    'ajustes *[›,]',
    '\\d{8}-\\d{6}',
    'el \\d{4}-\\d\\d-\\d\\d',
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

const sinNombres = (texto: string): string =>
  unidadEntera(horaEntera(sinParentesis(conLetra(normales(texto)))));

/** Como `ver`, con las palabras de la persona: para lo que ella escribió. */
export const verSinNombres = regla(texto => (CAMBIA.test(texto) ? sinNombres(texto) : texto));

/** El texto como lo ve la persona, en la pantalla y en lo que copia. */
export const ver = regla(texto => {
  if (!CAMBIA.test(texto)) return texto;
  const visto = sinNombres(texto);
  const deHoy = alDia(visto);
  // Una corrida ya dicha como hora puede quedar junto a una unidad.
  return deHoy === visto ? visto : unidadEntera(horaEntera(deHoy));
});
