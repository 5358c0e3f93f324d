// Lo que hay en el cielo: sol, nubes, estrellas y lluvia. Cada pieza sale de una misma serie fija,
// así que el cielo es igual siempre, también en el celular.
import type { Clima, Fase } from './cielo.ts';

/** Un número de 0 a 1 para la pieza `i` y su dato `k`. */
export function serie(i: number, k: number): number {
  const x = Math.sin(i * 12.9898 + k * 78.233) * 43758.5453;
  return x - Math.floor(x);
}

const varias = <T>(cuantas: number, una: (r: (k: number) => number) => T): T[] =>
  Array.from({ length: cuantas }, (_, i) => una(k => serie(i, k)));

export interface Estrella {
  /** Porcentajes del ancho y del alto. */
  x: number;
  y: number;
  tamano: number;
  opacidad: number;
}

export function estrellas(fase: Fase, clima: Clima): Estrella[] {
  const cuantas = fase !== 'noche' ? 0 : { despejado: 60, nublado: 20, lluvia: 0 }[clima];
  return varias(cuantas, r => ({
    x: 100 * r(1),
    y: 80 * r(2),
    tamano: r(5) > 0.93 ? 2.2 : 1 + r(3),
    opacidad: 0.35 + 0.4 * r(4),
  }));
}

export interface Gota {
  /** Porcentaje del ancho donde nace. */
  x: number;
  largo: number;
  opacidad: number;
  /** Cuánto ha caído, en porcentaje del alto. */
  caida: number;
}

export const gotas = (clima: Clima): Gota[] =>
  varias(clima === 'lluvia' ? 56 : 0, r => ({
    x: 112 * r(21),
    largo: 40 + 60 * r(22),
    opacidad: 0.12 + 0.23 * r(23),
    caida: 115 * r(26),
  }));

const CUANTAS_NUBES: Record<Clima, { dia: number; noche: number }> = {
  despejado: { dia: 4, noche: 2 },
  nublado: { dia: 8, noche: 5 },
  lluvia: { dia: 9, noche: 6 },
};

export const TINTE_NUBES: Record<Clima, Record<Fase, string>> = {
  despejado: {
    dia: 'rgba(255,255,255,.94)',
    amanecer: 'rgba(255,214,206,.9)',
    atardecer: 'rgba(255,186,166,.85)',
    noche: 'rgba(104,116,148,.32)',
  },
  nublado: {
    dia: 'rgba(236,240,246,.95)',
    amanecer: 'rgba(214,200,204,.9)',
    atardecer: 'rgba(170,150,160,.8)',
    noche: 'rgba(90,100,124,.45)',
  },
  lluvia: {
    dia: 'rgba(168,178,192,.92)',
    amanecer: 'rgba(150,146,156,.88)',
    atardecer: 'rgba(110,104,118,.85)',
    noche: 'rgba(66,74,94,.6)',
  },
};

export interface Nube {
  izquierda: number;
  arriba: number;
  ancho: number;
  alto: number;
  opacidad: number;
}

export function nubes(fase: Fase, clima: Clima): Nube[] {
  const cuantas = CUANTAS_NUBES[clima][fase === 'noche' ? 'noche' : 'dia'];
  return varias(cuantas, r => {
    const ancho = 380 + 460 * r(11);
    return {
      izquierda: -22 + 112 * r(13),
      arriba: 1 + r(14) * (clima === 'despejado' ? 38 : 52),
      ancho: Math.round(ancho),
      alto: Math.round(ancho * (0.34 + 0.14 * r(12))),
      opacidad: 0.6 + 0.38 * r(15),
    };
  });
}

export interface Sol {
  /** Su lugar y su tamaño, como estilos de la capa. */
  lugar: Record<string, string>;
  brillo: string;
  /** El mismo sol como fondo fijo: su centro y hasta dónde llega. */
  centro: string;
  radio: number;
}

const SOLES: Partial<Record<Fase, Sol>> = {
  dia: {
    lugar: { top: '4%', left: '6%', width: '320px' },
    brillo:
      'rgba(255,254,244,1) 0%, rgba(255,248,214,.85) 13%, rgba(255,236,190,.32) 32%, rgba(255,230,180,0) 66%',
    centro: 'calc(6% + 160px) calc(4% + 160px)',
    radio: 226,
  },
  amanecer: {
    lugar: { top: '56%', left: '12%', width: '400px' },
    brillo:
      'rgba(255,232,190,1) 0%, rgba(255,190,140,.7) 17%, rgba(255,160,120,.25) 40%, rgba(255,150,110,0) 68%',
    centro: 'calc(12% + 200px) calc(56% + 200px)',
    radio: 283,
  },
  atardecer: {
    lugar: { top: '58%', right: '10%', width: '420px' },
    brillo:
      'rgba(255,214,160,1) 0%, rgba(255,150,100,.7) 17%, rgba(240,110,90,.25) 42%, rgba(230,100,90,0) 70%',
    centro: 'calc(90% - 210px) calc(58% + 210px)',
    radio: 297,
  },
};

export const sol = (fase: Fase, clima: Clima): Sol | null =>
  clima === 'despejado' ? (SOLES[fase] ?? null) : null;
