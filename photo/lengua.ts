// Lo que nadie debe leer dentro de una frase: valores y fechas como los guarda la compu, y el inglés.

const VALOR =
  /(?<![\p{L}\p{N}_])(?:undefined|null|NaN|Invalid Date)(?![\p{L}\p{N}_])|\[object \w+\]/u;
const FECHA =
  /(?<![\p{L}\p{N}_/-])\d{4}-\d{2}-\d{2}(?:T\d{2}:\d{2}[\d:.]*(?:Z|[+-]\d{2}:?\d{2})?)?(?![\p{L}\p{N}_-])/u;

// Ninguna es palabra en español.
const DEL_INGLES = new Set(
  `the and is are was were been to of for with you your this that these those not have has had will
   would can could should please from into it its we our they their or if when what which who how but by
   at on in does did failed unable cannot try again file found open close save delete loading files
   upload uploaded download downloaded pending review reviewed user users password username changes saved
   settings warning success successfully required invalid missing empty select selected enable enabled
   disable disabled update updated today yesterday tomorrow week weeks month months year years day days
   hour hours minute minutes ago show hide help account request response connection back next done yes
   cancel search submit retry copy untitled unknown please
   add added remove removed edit edited create created approve approved send sent view sign log`.split(
    /\s+/,
  ),
);
/** La fecha y la hora como las escribe una compu en inglés. */
const HORA =
  /\b\d{1,2}:\d{2}(?::\d{2})? ?[AP]M\b|\b(?:Mon|Tues?|Wednes|Thurs?|Fri|Satur|Sun)(?:day)?, (?=[A-Z])|\b(?:January|February|March|April|May|June|July|August|September|October|November|December) \d/;

function enIngles(frase: string): boolean {
  // Lo citado es el nombre de algo en otra página.
  const propia = frase.replace(/“[^”]*”?/g, ' · ');
  const palabras = propia.toLowerCase().match(/\p{L}+(?:'\p{L}+)?/gu) ?? [];
  const son = palabras.map(palabra => DEL_INGLES.has(palabra));
  const cuantas = son.filter(Boolean).length;
  return (
    HORA.test(propia) ||
    (cuantas > 0 && cuantas === palabras.length) ||
    // Dos seguidas se leen aunque la frase siga en español.
    son.some((una, i) => una && son[i + 1]) ||
    (cuantas >= 2 && cuantas / palabras.length >= 0.25)
  );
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

/** Lo que deja una frase armada de pedazos cuando uno llegó vacío, doble o sin pintar. */
const MAL_ARMADA: [que: string, cual: RegExp][] = [
  ['vacío', /“\s*”|«\s*»|\(\s*\)|\[\s*\]/u],
  ['sin pintar', /\*\*|\$\{|\{\w+\}|&(?:amp|lt|gt|quot|nbsp|#\d+);|<\/?[a-z]+>|\\n|\]\(/u],
  ['un espacio de más', /(?<=[\p{L}\p{N}]) [,;:.](?= |$)/u],
  [
    'pegado a lo que sigue',
    /\p{L}{2}[,;:](?:\p{L}{2}|\d)|(?<![\p{L}.])\p{Ll}{2,}[.?!]\p{Lu}\p{Ll}/u,
  ],
  ['dos veces', /(?<![\p{L}\p{N}])(\p{L}{2,}) \1(?![\p{L}\p{N}])/iu],
  ['una cifra sin redondear', /\d\.\d{5,}/u],
  [
    'uno solo en plural',
    /(?<![\p{L}\p{N}.,:/-])(?<!(?:prueba|pregunta|artículo|nota|punto|paso|parte|regla|fase|hoja|anexo|la|el) )1 (?:papeles|pendientes|preguntas|días|horas|minutos|archivos|auditorías|personas|notas|cosas|puntos|veces|semanas|meses|años|compus|correcciones|respuestas|avisos|cambios|\p{Ll}+(?:ados|adas|idos|idas))(?!\p{L})/u,
  ],
  [
    'varios en singular',
    /(?<![\p{L}\p{N}.,:/-])(?<!(?:prueba|pregunta|artículo|nota|punto|paso|parte|regla|fase|hoja|anexo|la|el) )(?:[2-9]|[1-9]\d+) (?:papel|pendiente|pregunta|día|hora|minuto|archivo|auditoría|persona|nota|cosa|punto|vez|semana|mes|año|compu|corrección|respuesta|aviso|cambio)(?!\p{L})/u,
  ],
];

/** Contesta qué está mal en una frase entera; null si está bien. */
export function malArmada(frase: string): string | null {
  for (const [que, cual] of MAL_ARMADA) {
    const lugar = cual.exec(frase);
    if (lugar) {
      const desde = Math.max(0, lugar.index - 20);
      return `${que}: «${frase.slice(desde, lugar.index + lugar[0].length + 20).trim()}»`;
    }
  }
  return null;
}
