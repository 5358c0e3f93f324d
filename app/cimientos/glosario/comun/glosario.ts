// Las palabras propias de la aplicación, y dónde aparece cada una por primera vez en un texto.
import { LETRA } from '../../texto/comun/base.ts';
import { alfabetico } from '../../texto/comun/orden.ts';

export interface Termino {
  termino: string;
  que_es: string;
  /** Cómo se escribe en un texto; sin ellas se lee en el glosario, pero no se subraya. */
  formas?: readonly string[];
  /** Frases donde una de sus formas quiere decir otra cosa. */
  excepto?: readonly string[];
}

export interface Glosario {
  readonly terminos: readonly Termino[];
  /** De cada forma, ya normalizada, a su lugar en `terminos`. */
  readonly formas: ReadonlyMap<string, number>;
  readonly re: RegExp | null;
  readonly excepto: RegExp | null;
}

export interface Hallado {
  desde: number;
  hasta: number;
  /** Su lugar en `terminos`. */
  i: number;
}

const sirve = (entrada: unknown): entrada is Termino => {
  const { termino, que_es } = Object(entrada);
  return Boolean(termino && que_es);
};
const validos = (entradas: unknown): Termino[] =>
  Array.isArray(entradas) ? entradas.filter(sirve) : [];

const normal = (texto: string) => texto.normalize('NFC').toLowerCase().replace(/\s+/g, ' ').trim();

/** La frase como se escribe y como la escribe quien no pone acentos. */
const variantes = (frase: string): string[] =>
  [frase, frase.normalize('NFD').replace(/[\u0300-\u036f]/g, '')].map(normal).filter(Boolean);

/** Encuentra frases completas, la más larga primero. */
function patron(frases: Iterable<string>): RegExp | null {
  const todas = [...frases].sort((a, b) => b.length - a.length);
  if (todas.length === 0) return null;
  const opciones = todas.map(frase =>
    frase.replace(/[\\^$.*+?()[\]{}|/-]/g, '\\$&').replaceAll(' ', '\\s+'),
  );
  return new RegExp(`(?<![${LETRA}_])(?:${opciones.join('|')})(?![${LETRA}_])`, 'gi');
}

export function preparar(entradas: unknown): Glosario {
  const terminos = validos(entradas);
  const formas = new Map<string, number>();
  const excepto = new Set<string>();
  for (const [i, termino] of terminos.entries()) {
    for (const forma of (termino.formas ?? []).flatMap(variantes)) formas.set(forma, i);
    for (const frase of (termino.excepto ?? []).flatMap(variantes)) excepto.add(frase);
  }
  return { terminos, formas, re: patron(formas.keys()), excepto: patron(excepto) };
}

/** La primera vez que aparece cada palabra; las de `vistos` ya salieron y las nuevas se le agregan. */
export function encontrar(
  texto: string,
  glosario: Glosario | null | undefined,
  vistos: Set<number> = new Set(),
): Hallado[] {
  if (!glosario?.re || !texto) return [];
  const rangos = (re: RegExp) =>
    [...texto.matchAll(re)].map(({ 0: dicho, index }) => ({
      dicho,
      desde: index,
      hasta: index + dicho.length,
    }));
  const otraCosa = glosario.excepto ? rangos(glosario.excepto) : [];
  const hallados: Hallado[] = [];
  for (const { dicho, desde, hasta } of rangos(glosario.re)) {
    const i = glosario.formas.get(normal(dicho));
    if (i === undefined || vistos.has(i)) continue;
    if (otraCosa.some(frase => frase.desde < hasta && desde < frase.hasta)) continue;
    vistos.add(i);
    hallados.push({ desde, hasta, i });
  }
  return hallados;
}

export const ordenados = (entradas: unknown): Termino[] =>
  validos(entradas).sort((a, b) => alfabetico(a.termino, b.termino));
