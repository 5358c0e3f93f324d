// Entró otra compu con el nombre de esta persona: si no fue ella, la saca desde aquí.

import { cuandoEntro } from '../../app/cimientos/nube/comun/palabras.ts';
import type { OtraCompu } from '../../app/cimientos/nube/comun/registros.ts';
import { con, nodo } from '../../app/cimientos/piezas/renderer/nodo.ts';
import { fila, preguntarEn, segundo } from '../marco/piezas.ts';
import { ahora } from '../marco/reloj.ts';
import { elOrigen } from './memoria.ts';

const MIAS = 'varemo-compus-mias';
const mias = () => (localStorage.getItem(MIAS) ?? '').split(' ');
const llaveDe = ({ compu, entro }: OtraCompu) => `${compu}:${entro}`;

function aviso(una: OtraCompu, alAcabar: () => unknown): HTMLElement {
  const esMia = () => {
    localStorage.setItem(MIAS, [...mias(), llaveDe(una)].slice(-50).join(' '));
    return alAcabar();
  };
  const sacar = () =>
    preguntarEn(
      suya,
      {
        titulo: '¿Quitarle el acceso a esa compu?',
        texto: 'Desde ese momento la nube no le contesta nada. Tú sigues en las demás.',
        si: 'Quitárselo',
        quita: true,
      },
      async () => {
        const dicho = await elOrigen().sacarCompu(una.compu);
        if ('error' in dicho) suya.append(nodo('p', 'nota error', dicho.error));
        else await alAcabar();
      },
    );
  const suya = fila({
    titulo: 'Entró otra compu con tu nombre',
    chip: { tono: 'rojo', texto: 'Revísalo' },
    dice: [cuandoEntro(una, ahora()), 'Desde ella se aprueba y se firma como si fueras tú.'],
    hace: [segundo('Es mía', esMia), segundo('Quitarle el acceso', sacar)],
  });
  return con(nodo('div', 'tarjeta'), suya);
}

export const otrasCompus = (
  unas: readonly OtraCompu[] | undefined,
  alAcabar: () => unknown,
): HTMLElement[] =>
  (unas ?? []).filter(una => !mias().includes(llaveDe(una))).map(una => aviso(una, alAcabar));
