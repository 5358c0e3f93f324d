// Con qué voz se lee, en qué partes, y qué se dice si no se puede. Sólo cuentan las voces de la misma compu: una de internet
// le mandaría el texto a quien la da.
export interface Voz {
  name: string;
  lang: string;
  localService: boolean;
  default: boolean;
}

export type PorQueNo = 'sin_sintesis' | 'sin_voz' | 'vacio';

/** Las de México primero. */
const PREFERIDAS = ['es-mx', 'es-us', 'es-419', 'es-es', 'es'];
/** Las que el sistema trae por juego. */
const DE_JUEGO =
  /^(?:eddy|flo|grandma|grandpa|reed|rocko|sandy|shelley|albert|bad news|bahh|bells|boing|bubbles|cellos|good news|jester|organ|superstar|trinoids|whisper|wobble|zarvox)\b/i;
const MEJORADA = /mejorad|premium|enhanced|neural|natural/i;

const puntos = ({ name, default: suya }: Voz) =>
  (suya ? 4 : 0) + (MEJORADA.test(name) ? 2 : 0) - (DE_JUEGO.test(name) ? 5 : 0);

export function elegir<V extends Voz>(voces: readonly V[]): V | null {
  const propias = voces.filter(voz => voz.localService && /^es(?:[-_]|$)/i.test(voz.lang));
  for (const idioma of PREFERIDAS) {
    const suyas = propias.filter(({ lang }) =>
      lang.replace('_', '-').toLowerCase().startsWith(idioma),
    );
    if (suyas.length > 0)
      return suyas.reduce((mejor, otra) => (puntos(otra) > puntos(mejor) ? otra : mejor));
  }
  return null;
}

/** Lo más largo que se lee de una vez: hay voces que se callan a medio texto. */
export const TOPE = 220;

/** Con su punto y el espacio que sigue. El de «107.7» y los de «10:30» no acaban nada. */
const FRASE = /(?:[^.!?;:]|[.:](?=\d))+[.!?;:]*\s*/g;

function partesDe(renglon: string): string[] {
  const partes: string[] = [];
  let va = '';
  const cerrar = () => {
    if (va.trim()) partes.push(va.trim());
    va = '';
  };
  for (const frase of renglon.match(FRASE) ?? []) {
    if ((va + frase).trim().length > TOPE) cerrar();
    if (frase.trim().length <= TOPE) {
      va += frase;
      continue;
    }
    for (const pedazo of frase.trimEnd().split(/(?<=,)\s+/)) {
      if ((va + pedazo).length > TOPE) cerrar();
      va += `${pedazo} `;
    }
  }
  cerrar();
  return partes;
}

export const partes = (texto: string): string[] => texto.split(/[\r\n]+/).flatMap(partesDe);

/** `donde`: `celular`, `windows`, u otra cosa en una Mac. */
export function porQueNo(razon: PorQueNo, donde: string): string {
  if (razon === 'sin_sintesis') return 'Aquí no se puede escuchar: este navegador no trae voz.';
  if (razon === 'vacio') return 'No hay nada que leer todavía.';
  if (donde === 'celular')
    return 'Este celular no tiene una voz en español: agrégala en su configuración (en el iPhone, Accesibilidad › Contenido leído › Voces).';
  const lugar =
    donde === 'windows'
      ? 'Configuración › Hora e idioma › Voz'
      : 'Configuración del Sistema › Accesibilidad › Contenido hablado › Voz del sistema';
  return `Esta compu no tiene una voz en español: agrégala en ${lugar}.`;
}
