// Las capas del cielo, de atrás hacia adelante.
import { CIELOS, type Clima, degradado, type Fase } from '../../comun/marco/cielo.ts';
import {
  type Estrella,
  type Gota,
  nubes,
  sol,
  TINTE_NUBES,
} from '../../comun/marco/piezas_cielo.ts';
import { nodo } from '../piezas/nodo.ts';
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

const nebulosa = (color: string, lugar: Record<string, string>) =>
  capa('nebulosa', {
    ...lugar,
    background: `radial-gradient(closest-side, ${color}, transparent)`,
  });

const nebulosas = (): HTMLElement[] => [
  nebulosa('rgba(120,110,220,.22)', { top: '-10%', left: '20%', width: '70vw', height: '40vw' }),
  nebulosa('rgba(60,140,220,.18)', { top: '18%', right: '-10%', width: '50vw', height: '32vw' }),
];

function capasDeNubes(fase: Fase, clima: Clima): HTMLElement[] {
  const background = ['42% 52% at 30% 62%', '36% 48% at 54% 44%', '32% 42% at 76% 64%']
    .map(elipse => `radial-gradient(${elipse}, ${TINTE_NUBES[clima][fase]}, transparent 72%)`)
    .join(', ');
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
