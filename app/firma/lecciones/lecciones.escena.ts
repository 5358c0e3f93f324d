// Lo que deja una auditoría al terminar: sus lecciones y lo que opina el cliente, al final del calendario.

import { PANEL } from '../../../photo/ejemplo_panel.ts';
import { crearDice, type Escena, enLasDos, lee, pantalla } from '../../../photo/escena.ts';
import type { Js } from '../../../photo/pagina.ts';
import { ejemploAlCierre } from '../../agenda/fechas/comun/ejemplo.ts';
import { paraVer } from '../../agenda/fechas/comun/ver.ts';
import { foto as delPanel } from '../../cimientos/panel/principal/ejemplo.ts';

const TITULO = '[data-seccion="calendario"] .plegable-boton';

/** Lo que opina el cliente tiene su apartado: el mensaje no se repite en las lecciones. */
async function suApartado(js: Js): Promise<void> {
  const [opinion, lecciones] = [await lee(js, '#opinion'), await lee(js, '#lecciones')];
  const cuantos = await js(() =>
    ['#opinion .cuenta', '#opinion .cliente-carta', '#lecciones .cliente-carta'].map(
      cual => document.querySelectorAll(cual).length,
    ),
  );
  const formas = await js(`document.querySelectorAll('#opinion .lecciones-forma').length`);
  const principales = opinion!.botones.filter(([, clase]) => clase === 'principal');
  crearDice('detalles')(
    opinion!.texto.startsWith('La opinión del cliente Por pedir') &&
      cuantos.join() === '1,1,0' &&
      formas === 1 &&
      principales.join() === 'Copiar,principal' &&
      lecciones!.seVe,
    `la opinión del cliente, en su apartado, con su mensaje y “Copiar” de principal (${JSON.stringify([cuantos, formas, principales])})`,
  );
}

export const lecciones: Escena = {
  nombre: 'lecciones',
  abierta: true,
  async tomar(corrida) {
    const { js, clicEn } = corrida;
    delPanel.visor = { ...PANEL, fechas: paraVer(ejemploAlCierre()) };
    await js('varemo.visor().then(pintarVisor)');
    const arriba = (cual: string) =>
      js((uno: string) => document.querySelector(uno)!.scrollIntoView(), cual);
    await enLasDos(corrida, async sufijo => {
      await clicEn(TITULO);
      await clicEn('#lecciones .sub-boton');
      await arriba('#lecciones');
      await pantalla(corrida, 'lecciones', 'Lo que dejó el año pasado (2025)', sufijo);
      await clicEn('#lecciones .boton-acento');
      await arriba('#lecciones .lecciones-forma');
      await pantalla(corrida, 'lecciones-falta', 'Escribe las tres y tu nombre.', sufijo);
      await clicEn('#lecciones .sub-boton');
      await clicEn('#opinion .sub-boton');
      await arriba('#opinion');
      await pantalla(corrida, 'opinion', 'cópialo y mándalo tú', sufijo);
      if (!sufijo) await suApartado(js);
      await arriba('#opinion .lecciones-forma');
      await pantalla(corrida, 'opinion-respuestas', '¿Cómo los trató', sufijo);
      await clicEn('#opinion .sub-boton');
      await clicEn(TITULO);
    });
    delPanel.visor = null;
  },
};
