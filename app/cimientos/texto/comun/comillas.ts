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
    '“[^”]*“',
    '\\(revis(?:ada|ed)',
    '\\d (?:%|[ap]\\. m\\.|d[ií]a|vez|veces)',
    'agentes? +(?:juez|jueces|redactor)|en +frío|esfuerzo +m|anclaje|diff',
    'ajustes *[›,]',
    '\\d{8}-\\d{6}',
    '\\d{4}-\\d\\d-\\d\\d',
  ].join('|'),
  'i',
);

const COMILLAS = /[«»“”‘’]/g;

/** Las que abren y cierran de verdad: un texto cortado deja abiertas, y «‘» y «’» pueden ser apóstrofos. */
function enPares(texto: string): Map<number, 'abre' | 'cierra'> {
  const pares = new Map<number, 'abre' | 'cierra'>();
  const abiertas: { marca: string; lugar: number }[] = [];
  for (const { 0: marca, index: lugar } of texto.matchAll(COMILLAS)) {
    if ('«“‘'.includes(marca)) {
      abiertas.push({ marca, lugar });
      continue;
    }
    if (marca === '’' && abiertas.at(-1)?.marca !== '‘') continue;
    while (marca !== '’' && abiertas.at(-1)?.marca === '‘') abiertas.pop();
    const suya = abiertas.pop();
    if (suya) pares.set(suya.lugar, 'abre').set(lugar, 'cierra');
  }
  return pares;
}

/**
 * Comillas inglesas en lugar de latinas; las de adentro, sencillas, también las que ya traía un nombre:
 * “Bar ‘El Sol’”. El plugin las pone igual en sus documentos (`plugin/cimientos/formato/comillas.py`).
 */
export const normales = regla(texto => {
  const pares = enPares(texto);
  const abiertas: string[] = [];
  return texto.replace(COMILLAS, (marca, lugar: number) => {
    const hace = pares.get(lugar);
    if (hace === 'cierra') return abiertas.pop() === '‘' ? '’' : '”';
    if (!hace) return marca === '«' ? '“' : marca === '»' ? '”' : marca;
    const abre = marca === '‘' || abiertas.at(-1) === '“' ? '‘' : '“';
    abiertas.push(abre);
    return abre;
  });
});

/** Las marcas que no se ven y voltean lo que sigue. */
const VOLTEAN = /[\u202a-\u202e\u2066-\u2069]/g;

/**
 * Un nombre entre comillas, para quien lo lee. Al asistente se le dice como está, que con él busca su papel;
 * y lo que la página pinta entero, como «Aprobar “Bar “El Sol””», ya lo deja así `ver`.
 */
export const citado = (nombre: string): string =>
  normales(`“${nombre.replace(VOLTEAN, '').trim()}”`);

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

/** Sólo las citas de normas, en lo que por lo demás queda como se escribió. */
export const citasEnLetra = regla(texto =>
  /¶|\(revis/i.test(texto)
    ? alrededor(texto, CODIGO, '\ue000', prosa =>
        alrededor(prosa, CITADO, '\ue001', dicho => sinParentesis(conLetra(dicho))),
      )
    : texto,
);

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
