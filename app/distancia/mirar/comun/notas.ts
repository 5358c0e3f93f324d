// Cómo se llama cada nota que trae una copia, y cuáles no son para una persona.
import { tituloSinRaya } from '../../../asistente/chat/comun/titulos.ts';

const TITULO = /^[ \t]{0,3}#[ \t]+(\S.*)$/m;
const PRINCIPIO = 2000;
/** Su estado, sus mapas y de dónde sale cada cosa. */
const PARA_EL_ASISTENTE =
  /^(?:ESTADO_ACTUAL|(?:MAPA|ANCLAJE)[_ ]|PROPUESTAS_FICHA|GU[IÍ]A[_ ](?:DE[_ ])?FUENTES|FUENTES)/i;
const DE_UN_PAPEL = 'entregas/';

const nombreDe = (ruta: string): string => ruta.slice(ruta.lastIndexOf('/') + 1);

export const deUnPapel = (ruta: string): boolean => ruta.startsWith(DE_UN_PAPEL);
export const vaParaElAsistente = (ruta: string): boolean =>
  !deUnPapel(ruta) && PARA_EL_ASISTENTE.test(nombreDe(ruta));

/** El de su primer renglón, como se lee al abrirla; si no trae, el de su archivo. */
export const tituloDeNota = (ruta: string, dicho: string | null): string =>
  tituloSinRaya(TITULO.exec(dicho?.slice(0, PRINCIPIO) ?? '')?.[1]?.trim() ?? '') ||
  nombreDe(ruta)
    .replace(/\.(?:md|markdown)$/i, '')
    .replace(/ \(AGENTE\)$/i, '');
