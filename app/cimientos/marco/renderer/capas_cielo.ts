// Las capas del cielo, de atrás hacia adelante.

import { nodo } from '../../piezas/renderer/nodo.ts';
import { CIELOS, type Clima, degradado, type Fase } from '../comun/cielo.ts';
import { type Estrella, type Gota, nubes, sol, TINTE_NUBES } from '../comun/piezas_cielo.ts';
import { dibujoDeEstrellas, dibujoDeLluvia } from './dibujos_cielo.ts';

export interface CieloPiezas {
  fase: Fase;
  clima: Clima;
  estrellas: Estrella[];
  estrellasOpacidad: number | null;
  gotas: Gota[];
}

function capa(clase: string, estilo: Record<string, string>): HTMLElement {
  const elemento = nodo('div', clase);
  Object.assign(elemento.style, estilo);
  return elemento;
}

function capaDelSol(fase: Fase, clima: Clima): HTMLElement[] {
  const delSol = sol(fase, clima);
  if (!delSol) return [];
  const background = `radial-gradient(circle, ${delSol.brillo})`;
  return [capa('sol', { ...delSol.lugar, aspectRatio: '1', background })];
}

/** Cuánto se asoma una nebulosa de su lugar, y cómo se apaga del centro a la orilla. */
const ORILLA = 88;
const SE_APAGA = [0.69, 0.63, 0.49, 0.31, 0.155, 0.05, 0];

/** Ya sale difusa de su degradado: desenfocarla era lo más tardado de pintar de toda la página. */
function nebulosa(color: string, alfa: number, lado: 'left' | 'right', lugar: number[]) {
  const [top, aUnLado, width, height] = lugar;
  const tonos = SE_APAGA.map(cuanto => `rgba(${color},${(alfa * cuanto).toFixed(4)})`);
  return capa('nebulosa', {
    top: `calc(${top}% - ${ORILLA}px)`,
    [lado]: `calc(${aUnLado}% - ${ORILLA}px)`,
    width: `calc(${width}vw + ${2 * ORILLA}px)`,
    height: `calc(${height}vw + ${2 * ORILLA}px)`,
    background: `radial-gradient(closest-side, ${tonos.join(', ')})`,
  });
}

const nebulosas = (): HTMLElement[] => [
  nebulosa('120,110,220', 0.22, 'left', [-10, 20, 70, 40]),
  nebulosa('60,140,220', 0.165, 'right', [18, -10, 50, 32]),
];

/** Las tres bolas de una nube: su centro y lo que llega a cada lado, en porcentajes de ella. */
const BOLAS = [
  [30, 62, 30.24, 37.44],
  [54, 44, 25.92, 34.56],
  [76, 64, 23.04, 30.24],
] as const;

/** Cada bola se pinta sólo donde se ve: un degradado cuesta también donde ya es transparente. */
const bola = (tinte: string, [x, y, aLoAncho, aLoAlto]: (typeof BOLAS)[number]): string => {
  const lugar = (centro: number, radio: number) =>
    `${((100 * (centro - radio)) / (100 - 2 * radio)).toFixed(2)}%`;
  return `radial-gradient(closest-side, ${tinte}, transparent) ${lugar(x, aLoAncho)} ${lugar(y, aLoAlto)} / ${2 * aLoAncho}% ${2 * aLoAlto}% no-repeat`;
};

function capasDeNubes(fase: Fase, clima: Clima): HTMLElement[] {
  const background = BOLAS.map(una => bola(TINTE_NUBES[clima][fase], una)).join(', ');
  return nubes(fase, clima).map(({ izquierda, arriba, ancho, alto, opacidad }) =>
    capa('nube', {
      left: `${izquierda.toFixed(1)}%`,
      top: `${arriba.toFixed(1)}%`,
      width: `${ancho}px`,
      height: `${alto}px`,
      opacity: opacidad.toFixed(2),
      background,
    }),
  );
}

export function capasDelCielo(cielo: CieloPiezas): HTMLElement[] {
  const { fase, clima, estrellas, estrellasOpacidad, gotas } = cielo;
  const capas = [capa('fondo', { background: degradado(CIELOS[clima][fase]) })];
  capas.push(...capaDelSol(fase, clima));
  if (fase === 'noche' && clima === 'despejado') capas.push(...nebulosas());
  if (estrellasOpacidad !== null) {
    const backgroundImage = dibujoDeEstrellas(estrellas, innerWidth, innerHeight);
    capas.push(capa('estrellas', { backgroundImage, opacity: String(estrellasOpacidad) }));
  }
  capas.push(...capasDeNubes(fase, clima));
  if (gotas.length > 0) {
    const backgroundImage = dibujoDeLluvia(gotas, innerWidth, innerHeight);
    capas.push(capa('lluvia', { backgroundImage }));
  }
  return capas;
}
