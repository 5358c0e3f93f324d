// Lo que nadie debe leer dentro de una frase: valores y fechas como los guarda la compu, y el inglés.

const VALOR =
  /(?<![\p{L}\p{N}_])(?:undefined|null|NaN|Invalid Date)(?![\p{L}\p{N}_])|\[object \w+\]/u;
const FECHA =
  /(?<![\p{L}\p{N}_/-])\d{4}-\d{2}-\d{2}(?:T\d{2}:\d{2}[\d:.]*(?:Z|[+-]\d{2}:?\d{2})?)?(?![\p{L}\p{N}_-])/u;

// Ninguna es palabra en español.
const DEL_INGLES = new Set(
  `the and is are was were been to of for with you your this that these those not have has had will
   would can could should please from into it its we our they their or if when what which who how but by
   at on in does did failed unable cannot try again file found open close save delete loading`.split(
    /\s+/,
  ),
);
const UN_BOTON =
  /^(?:ok(?:ay)? |please )?(?:cancel|close|save|open|delete|remove|submit|search|settings|loading|send|copy|next|back|done|retry|try again|not found|untitled|unknown|sign in|log in)[.…!]*$/i;

function enIngles(frase: string): boolean {
  const palabras = frase.toLowerCase().match(/\p{L}+(?:'\p{L}+)?/gu) ?? [];
  const suyas = palabras.filter(palabra => DEL_INGLES.has(palabra)).length;
  return palabras.length < 3 ? UN_BOTON.test(frase) : suyas >= 2 && suyas / palabras.length >= 0.25;
}

/** Contesta qué está mal en lo que se lee, con su pedazo; null si está bien. */
export function malDicho(texto: string): string | null {
  const valor = VALOR.exec(texto)?.[0];
  if (valor) return `“${valor}” en una frase`;
  const fecha = FECHA.exec(texto)?.[0];
  if (fecha) return `la fecha ${fecha} como la guarda la compu`;
  const frase = texto
    .split(/(?<=[.?!…])\s+|\n/)
    .map(una => una.trim())
    .find(enIngles);
  return frase ? `en inglés: «${frase.slice(0, 60)}»` : null;
}
