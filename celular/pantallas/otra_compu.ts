// Entró otra compu con el nombre de esta persona: si no fue ella, la saca desde aquí.

import type { OtraCompu } from '../../app/cimientos/nube/comun/registros.ts';
import { con, nodo } from '../../app/cimientos/piezas/renderer/nodo.ts';
import { fechaCorta } from '../../app/cimientos/texto/comun/fecha.ts';
import { horaDoce, laHora } from '../../app/cimientos/texto/comun/hora.ts';
import { fila, preguntarEn, segundo } from '../marco/piezas.ts';
import { elOrigen } from './memoria.ts';

const MIAS = 'varemo-compus-mias';
const mias = () => (localStorage.getItem(MIAS) ?? '').split(' ');
const llaveDe = ({ compu, entro }: OtraCompu) => `${compu}:${entro}`;

function aviso(una: OtraCompu, alAcabar: () => unknown): HTMLElement {
  const { compu, entro, invito } = una;
  const hora = laHora(horaDoce(new Date(entro)));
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
      },
      async () => {
        const dicho = await elOrigen().sacarCompu(compu);
        if ('error' in dicho) suya.append(nodo('p', 'nota error', dicho.error));
        else await alAcabar();
      },
    );
  const suya = fila({
    titulo: 'Entró otra compu con tu nombre',
    chip: { tono: 'rojo', texto: 'Revísalo' },
    dice: [
      `El ${fechaCorta(entro)} a ${hora}${invito ? `, con una invitación que hizo ${invito}` : ''}.`,
      'Desde ella se aprueba y se firma como si fueras tú.',
    ],
    hace: [segundo('Es mía', esMia), segundo('Quitarle el acceso', sacar)],
  });
  return con(nodo('div', 'tarjeta'), suya);
}

export const otrasCompus = (
  unas: readonly OtraCompu[] | undefined,
  alAcabar: () => unknown,
): HTMLElement[] =>
  (unas ?? []).filter(una => !mias().includes(llaveDe(una))).map(una => aviso(una, alAcabar));
