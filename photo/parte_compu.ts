// «¿Mi compu sirve?», como se lee: lo que falta, cómo se arregla y con qué botones (con * el principal).
import type { Corrida } from './escena.ts';

export const leerCompu = ({ js }: Pick<Corrida, 'js'>) =>
  js(() => {
    const vista = document.querySelector<HTMLElement>('#vista-compu')!;
    const limpio = (uno: Element | null) => (uno?.textContent ?? '').replace(/\s+/g, ' ').trim();
    const botones = (donde: ParentNode) =>
      [...donde.querySelectorAll<HTMLElement>('button')]
        .filter(uno => uno.checkVisibility())
        .map(uno => limpio(uno) + (uno.matches('.boton-acento') ? '*' : ''))
        .join(' | ');
    return {
      seVe: vista.checkVisibility(),
      titulo: limpio(vista.querySelector('h1')),
      nota: limpio(vista.querySelector('#compu-nota')),
      faltas: [...vista.querySelectorAll('#compu-faltas > li')].map(una => ({
        titulo: limpio(una.querySelector('h2')),
        nota: limpio(una.querySelector('p')),
        pasos: [...una.querySelectorAll('ul > li')].map(limpio),
        botones: botones(una),
      })),
      pie: botones(vista.querySelector('footer')!),
      todo: limpio(vista),
    };
  });
