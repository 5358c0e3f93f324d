// Qué texto dice que algo se está haciendo («Guardando…») y cuánto lleva.

export const TOPE = 110;
/** Desde cuándo una espera dice cuánto lleva. */
export const DESDE_MS = 5000;

/** Terminan como gerundio y no lo son. «Armando» sí es: la aplicación arma cosas. */
const NO_GERUNDIO = new Set(
  `Cuando Mando Demando Comando Bando Contrabando Blando Ablando Fernando Orlando Rolando Hernando
  Normando Arriendo Entiendo Atiendo Extiendo Tiendo Defiendo Enciendo Asciendo Desciendo Recomiendo
  Encomiendo Enmiendo Remiendo`.split(/\s+/),
);

const GERUNDIO =
  /^([A-ZÁÉÍÓÚÑ][a-záéíóúñü]*(?:ando|[iy]endo|(?:ándo|[iy]éndo)(?:l[oa]s?|se|te|me|nos)))(?=[ …:,(]|$)/;
const UN_MOMENTO = /^(?:Un|S[óo]lo [Uu]n) momento(?=[ …,]|$)/;

/** Si un texto es una espera. */
export function es(texto: string): boolean {
  const frase = texto.replace(/\s+/g, ' ').trim();
  if (!frase.endsWith('…') || frase.length > TOPE || /[¿?]/.test(frase)) return false;
  const gerundio = GERUNDIO.exec(frase)?.[1];
  return gerundio ? !NO_GERUNDIO.has(gerundio) : UN_MOMENTO.test(frase);
}

/** «lleva 12 s», «lleva 3 min», o nada antes de los 5 segundos. */
export function lleva(ms: number): string {
  if (!(ms >= DESDE_MS)) return '';
  const segundos = Math.floor(ms / 1000);
  return segundos < 60 ? `lleva ${segundos} s` : `lleva ${Math.floor(segundos / 60)} min`;
}
