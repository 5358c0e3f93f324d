// Lo que falta revelar en las notas: cada cosa con su NIF y, antes de saberlo, cómo va su papel y la pregunta que lo mueve.
import { foto as delPanel } from '../../app/cimientos/panel/principal/ejemplo.ts';
import { ejemplo } from '../../app/firma/revelaciones/comun/ejemplo.ts';
import { paraVer } from '../../app/firma/revelaciones/comun/ver.ts';
import { PANEL } from '../ejemplo_panel.ts';
import { type Corrida, type Escena, enLasDos, pantalla } from '../escena.ts';

const TITULO = '[data-seccion="firmar"] .plegable-boton';
const COMPLETAS = 'El borrador de las notas trae las 18 revelaciones que piden las NIF.';

const ver = async ({ js }: Corrida, dicho: object) => {
  delPanel.visor = { ...PANEL, revelaciones: paraVer(dicho) };
  await js('varemo.visor().then(pintarVisor)');
};
const arriba = ({ js }: Corrida) =>
  js(() => document.querySelector('#firmar-revelaciones')!.scrollIntoView());

export const revelaciones: Escena = {
  nombre: 'revelaciones',
  async tomar(corrida) {
    const { clicEn } = corrida;
    await ver(corrida, ejemplo());
    await enLasDos(corrida, async sufijo => {
      await clicEn(TITULO);
      await arriba(corrida);
      await pantalla(corrida, 'revelaciones-faltan', '2 revelaciones faltan', sufijo);
      await clicEn(TITULO);
    });
    await clicEn(TITULO);
    await ver(corrida, ejemplo('sin_papel'));
    await arriba(corrida);
    await clicEn('#revelaciones-filas .boton-acento');
    await pantalla(corrida, 'revelaciones-sin-papel-pregunta', '¿Que entre al alcance?');
    await ver(corrida, { ...ejemplo(), faltan: [], texto: COMPLETAS });
    await arriba(corrida);
    await pantalla(corrida, 'revelaciones-completas', COMPLETAS);
    await clicEn(TITULO);
    delPanel.visor = null;
  },
};
