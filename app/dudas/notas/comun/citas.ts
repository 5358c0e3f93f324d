// Lo que una nota cita, y cómo se llama la nota para quien la lee.

import {
  type BloqueLista,
  bloquesDe,
  type MarkdownBlock,
} from '../../../asistente/chat/comun/bloques.ts';
import { textoParaCopiar } from '../../../asistente/chat/comun/copiar.ts';
import { type InlinePiece, piezas } from '../../../asistente/chat/comun/piezas.ts';
import { tituloSinRaya } from '../../../asistente/chat/comun/titulos.ts';
import { enNota } from '../../../cimientos/texto/comun/citados.ts';
import { ver } from '../../../cimientos/texto/comun/comillas.ts';

const MUCHAS = 3000;

const deLista = ({ renglones }: BloqueLista): string[] =>
  renglones.flatMap(({ texto, adentro }) => [
    texto,
    ...adentro.flatMap(otra => otra.renglones.map(uno => uno.texto)),
  ]);

function textosDe(bloque: MarkdownBlock): string[] {
  switch (bloque.tipo) {
    case 'renglon':
    case 'titulo':
      return [bloque.texto];
    case 'cita':
      return bloque.renglones;
    case 'tabla':
      return bloque.filas.flatMap(({ celdas }) => celdas);
    case 'ul':
    case 'ol':
      return deLista(bloque);
    default:
      return [];
  }
}

function* enPiezas(todas: readonly InlinePiece[]): Generator<string> {
  for (const pieza of todas) {
    if (pieza.tipo === 'codigo') yield pieza.texto.trim();
    else if (pieza.tipo === 'liga') yield pieza.destino.trim();
    else if ('piezas' in pieza) yield* enPiezas(pieza.piezas);
  }
}

/** Lo citado entre acentos graves y a donde van las ligas, cada cosa una vez. */
export function citasDe(markdown: string): string[] {
  const halladas = new Set<string>();
  for (const bloque of bloquesDe(markdown))
    for (const texto of textosDe(bloque))
      for (const cita of enPiezas(piezas(texto, { ligas: true }))) {
        if (cita) halladas.add(cita);
        if (halladas.size === MUCHAS) return [...halladas];
      }
  return [...halladas];
}

/** Sin «https» ni «www», sólo con una terminación conocida: «saldos.xlsx» es un archivo. */
const DIRECCION =
  /(?:https?:\/\/|www\.)[^\s)]+|(?:[a-z\d-]+\.)+(?:com|org|net|edu|gob|gov|info|mx|us|es|io|app)(?![a-z\d.-]*[a-z\d])(?:[/?#][^\s)]*)?/i;

const partes = (direccion: string) => {
  const [, sitio = '', resto = ''] =
    /^(?:https?:\/\/)?(?:www\.)?([^/?#]*)([^#]*)/i.exec(direccion) ?? [];
  return { sitio: sitio.toLowerCase(), resto: resto.replace(/\/$/, '') };
};

/** El texto de una liga a internet, con su `sitio` si nadie lo conoce; si nombra otra dirección que la que abre, va la de verdad. */
export function textoDeLiga(texto: string, destino: string, sitio?: string): string {
  const dicha = DIRECCION.exec(texto)?.[0];
  if (!dicha) return sitio ? `${texto} (${sitio})` : texto;
  const una = partes(dicha);
  const otra = partes(destino);
  const misma = una.sitio === otra.sitio && (!una.resto || una.resto === otra.resto);
  return misma ? texto : destino;
}

/** Con lo que se piden las novedades de las leyes, que no son de ninguna auditoría. */
export const DE_LEYES = 'leyes:novedades';

/** El de su primer renglón, sin marcas ni rutas, o, si no trae, el de su archivo. */
export function tituloDe(
  markdown: string,
  archivo: string,
): { titulo: string; conTitulo: boolean } {
  const primero = bloquesDe(markdown).find(({ tipo }) => tipo !== 'vacio');
  return primero?.tipo === 'titulo' && primero.nivel === 1
    ? { titulo: ver(textoParaCopiar(enNota(tituloSinRaya(primero.texto)))), conTitulo: true }
    : { titulo: archivo.replace(/\.(?:md|markdown)$/i, ''), conTitulo: false };
}

/** «Revisión de bancos.md (§2)» son un archivo y una parte suya. */
export function partir(dicho: string): { ruta: string; apartado: string | null } {
  const [, ruta, apartado] = /^(.*\.[a-z\d]{1,8})\s+\(([^()]*)\)$/is.exec(dicho.trim()) ?? [];
  return ruta ? { ruta, apartado: apartado!.trim() } : { ruta: dicho.trim(), apartado: null };
}

const CONOCIDAS: readonly [RegExp, string][] = [
  [/^registro$/i, 'El registro de la corrida'],
  [/^estado actual$/i, 'El estado de la auditoría'],
  [/^pendientes para el encargado$/i, 'Los pendientes para el encargado'],
  [/^empresa .*$/i, 'La ficha de la empresa'],
  [/^anclaje .*?(\d{4})$/i, 'La guía de fuentes de $1'],
  [/^mapa .*?((?:19|20)\d\d) (.+)$/i, 'El mapa del rubro $2 ($1)'],
];

/** Cómo se le dice a la nota de la que salió algo: nunca por su archivo. */
export function rotuloDeNota(origen: string): string {
  const { ruta, apartado } = partir(origen);
  const archivo = ruta
    .split(/[/\\]/)
    .at(-1)!
    .replace(/\.[a-z\d]{1,8}$/i, '');
  const nombre = archivo
    .replace(/^REVISION_/i, '')
    .replaceAll('_', ' ')
    .trim();
  const [patron, rotulo] = CONOCIDAS.find(([regla]) => regla.test(nombre)) ?? [];
  const suyo = (patron && rotulo ? nombre.replace(patron, rotulo) : nombre) || 'La nota';
  return apartado ? `${suyo}, ${apartado.replace(/§\s*/g, 'apartado ')}` : suyo;
}

/** Lo que se busca en la nota para llegar a esa parte: «§2» es «2», y «P1 y P2», «P1». */
export const parteQueSeBusca = (apartado: string): string =>
  apartado
    .replace(/^\s*§\s*/, '')
    .split(/\s+y\s+|,/)[0]!
    .trim();

/** Si ese texto empieza la parte: «2. Lo que falta» empieza la 2, y no la 20. */
export const empiezaLaParte = (texto: string, parte: string): boolean => {
  const dice = texto.trim().replace(/^§\s*/, '');
  return dice === parte || (dice.startsWith(parte) && /^[\s.):·—-]/.test(dice.slice(parte.length)));
};
