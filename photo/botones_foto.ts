// Los colores de los botones como se ven: lo secundario en azul bajito, lo que quita en rojo bajito,
// ninguno blanco, y lo que es para leer sin parecer botón.

export interface Color {
  r: number;
  g: number;
  b: number;
  a: number;
}

/** La hoja de cada tema, casi sólida: contra ella se mide todo. */
export const HOJA = {
  clara: { r: 247, g: 250, b: 254, a: 1 },
  oscura: { r: 22, g: 26, b: 42, a: 1 },
} satisfies Record<string, Color>;

/** Lo que es para leer y no una acción: “Ver más”, “Abrir todo”. */
export const PARA_LEER =
  '.ver-mas, .ver-menos, .ver-mas-parrafo, .ver-menos-parrafo, .ver-mas-texto, .abrir-todo';

/** El color que dice un estilo calculado, o null si no dice ninguno. */
export function rgba(texto: string): Color | null {
  const dentro = /rgba?\(([^)]*)\)/.exec(texto)?.[1];
  if (!dentro) return null;
  const [r = 0, g = 0, b = 0, a = 1] = dentro
    .split(/[\s,/]+/)
    .filter(Boolean)
    .map(Number);
  return { r, g, b, a };
}

/** `x` encima de `y`. */
export function sobre(x: Color, y: Color): Color {
  const mezcla = (de: number, a: number) => de * x.a + a * (1 - x.a);
  return { r: mezcla(x.r, y.r), g: mezcla(x.g, y.g), b: mezcla(x.b, y.b), a: 1 };
}

/** El fondo como se ve sobre su hoja, con su tinte si lo lleva en un degradado. */
export function fondoDe(color: string, imagen: string, hoja: Color): Color {
  const base = sobre(rgba(color) ?? { r: 0, g: 0, b: 0, a: 0 }, hoja);
  const tinte = /linear-gradient\(/.test(imagen) ? rgba(imagen) : null;
  return tinte ? sobre(tinte, base) : base;
}

export function faltaSecundario(c: Color, hoja: Color, quita: boolean): string | null {
  const lejos = Math.abs(c.r - hoja.r) + Math.abs(c.g - hoja.g) + Math.abs(c.b - hoja.b) >= 20;
  if (quita) {
    // La hoja de noche es azul: junto a ella también un blanco o un gris tira a rojo.
    const rojo = lejos && c.r - c.b - (hoja.r - hoja.b) >= 8 && c.r - c.g >= 5;
    return rojo ? null : 'lo que quita, sin su rojo bajito';
  }
  const azul = lejos && c.b - c.r - (hoja.b - hoja.r) >= 8 && c.b - c.g >= 5;
  return azul ? null : 'un botón blanco o sin su azul bajito';
}

export const esBlanco = ({ r, g, b }: Color): boolean =>
  Math.min(r, g, b) >= 236 && Math.abs(b - r) < 8;

export type EstiloDeLeer = Pick<
  CSSStyleDeclaration,
  | 'backgroundColor'
  | 'backgroundImage'
  | 'borderTopColor'
  | 'borderTopWidth'
  | 'borderTopStyle'
  | 'boxShadow'
  | 'color'
>;

/** Por qué algo para leer parece botón; null si va discreto. */
export function faltaParaLeer(estilo: EstiloDeLeer): string | null {
  const seVe = (color: string) => (rgba(color)?.a ?? 0) > 0.04;
  if (seVe(estilo.backgroundColor) || !['', 'none'].includes(estilo.backgroundImage))
    return 'con fondo, como si fuera un botón';
  const conBorde =
    Number.parseFloat(estilo.borderTopWidth) > 0 &&
    estilo.borderTopStyle !== 'none' &&
    seVe(estilo.borderTopColor);
  if (conBorde || /\binset\b/.test(estilo.boxShadow)) return 'con contorno, como si fuera un botón';
  const letra = rgba(estilo.color);
  return letra && letra.b - letra.r >= 40 ? null : 'sin su letra azul';
}
