// Una etiqueta corta antes de dos puntos, al empezar un renglón, se lee en negritas.

/** Letra inicial y, después, nada que delate una frase completa o marcas de formato. */
const FORMA = /^[A-ZÁÉÍÓÚÑÜ¿][^:*_`[\]<>|"“”«».,;!?¿¡·\n]{0,58}$/;
const RESPUESTA = /^(?:s[ií]|no|gracias)$/i;
const DIRECCION = /\b(?:https?|www)\b/i;
const MAS_LARGA = 59;
const PALABRAS = 6;

export interface Etiquetado {
  /** La etiqueta con sus dos puntos. */
  etiqueta: string;
  /** Lo que sigue, con el espacio que lo separa. */
  resto: string;
}

/** La etiqueta de `texto` que va de `desde` a los dos puntos en `hasta`, o null si no lo es. */
function leer(texto: string, desde: number, hasta: number): string | null {
  const etiqueta = texto.slice(desde, hasta).trimEnd();
  if (etiqueta.length > MAS_LARGA || !FORMA.test(etiqueta)) return null;
  if (RESPUESTA.test(etiqueta) || DIRECCION.test(etiqueta)) return null;
  return etiqueta.split(/\s+/).length <= PALABRAS ? `${etiqueta}:` : null;
}

const blancoEn = (texto: string, i: number) => i >= texto.length || /\s/.test(texto[i]!);

/** Parte un renglón en su etiqueta y lo que sigue; null cuando no abre con una. */
export function etiquetaDe(renglon: string, enLista = false): Etiquetado | null {
  const cursiva = renglon[0] === '*' ? 1 : 0;
  if (renglon[cursiva] === '¿') return null;
  const dosPuntos = renglon.indexOf(':');
  const fin = dosPuntos + 1 + cursiva;
  if (dosPuntos < 1 || !blancoEn(renglon, fin)) return null;
  if (cursiva && renglon[dosPuntos + 1] !== '*') return null;
  const etiqueta = leer(renglon, cursiva, dosPuntos);
  const resto = renglon.slice(fin);
  // Un párrafo que acaba en sus dos puntos presenta lo que sigue: no es etiqueta.
  return etiqueta && (enLista || resto.trim()) ? { etiqueta, resto } : null;
}

/** El renglón con su etiqueta en negritas de Markdown, o el renglón como está. */
export function conEtiqueta(renglon: string, enLista = false): string {
  const partes = etiquetaDe(renglon, enLista);
  return partes ? `**${partes.etiqueta}**${partes.resto}` : renglon;
}

export interface EtiquetaPintada extends Etiquetado {
  /** Los blancos que la anteceden. */
  antes: string;
}

/** La etiqueta con que empieza un texto ya pintado. */
export function etiquetaPintada(texto: string): EtiquetaPintada | null {
  const dosPuntos = texto.indexOf(':');
  if (dosPuntos < 1 || !blancoEn(texto, dosPuntos + 1)) return null;
  const desde = texto.search(/\S/);
  const etiqueta = leer(texto, desde, dosPuntos);
  if (!etiqueta) return null;
  return { antes: texto.slice(0, desde), etiqueta, resto: texto.slice(dosPuntos + 1) };
}

export interface ParteConEtiqueta {
  /** La etiqueta con sus dos puntos, o null en un texto que no la lleva. */
  etiqueta: string | null;
  texto: string;
}

const ETIQUETA_DE_PARTE = /(^|[.;]\s+)([A-ZÁÉÍÓÚÑ][a-záéíóúñü]+(?: [a-záéíóúñü]+)?:)(?=\s)/g;

/** Las partes de una nota como «Falta: la balanza. En curso: los mapas.». */
export function partesConEtiqueta(texto: string): ParteConEtiqueta[] {
  const partes: ParteConEtiqueta[] = [];
  let etiqueta: string | null = null;
  let desde = 0;
  const cerrar = (hasta: number) => {
    const trozo = texto.slice(desde, hasta).trim();
    if (etiqueta || trozo) partes.push({ etiqueta, texto: trozo });
  };
  for (const hallada of texto.matchAll(ETIQUETA_DE_PARTE)) {
    const inicio = hallada.index + hallada[1]!.length;
    cerrar(inicio);
    etiqueta = hallada[2]!;
    desde = inicio + etiqueta.length;
  }
  if (!etiqueta) return [{ etiqueta, texto }];
  cerrar(texto.length);
  return partes;
}
