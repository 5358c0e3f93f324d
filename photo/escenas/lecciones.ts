// Lo que deja una auditoría al terminar: sus lecciones y lo que opina el cliente, al final del calendario.
import { ejemploAlCierre } from '../../app/agenda/fechas/comun/ejemplo.ts';
import { paraVer } from '../../app/agenda/fechas/comun/ver.ts';
import { foto as delPanel } from '../../app/cimientos/panel/principal/ejemplo.ts';
import { PANEL } from '../ejemplo_panel.ts';
import { type Escena, enLasDos, pantalla } from '../escena.ts';

const TITULO = '[data-seccion="calendario"] .plegable-boton';

export const lecciones: Escena = {
  nombre: 'lecciones',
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
      await arriba('#opinion .lecciones-forma');
      await pantalla(corrida, 'opinion-respuestas', '¿Cómo los trató', sufijo);
      await clicEn('#opinion .sub-boton');
      await clicEn(TITULO);
    });
    delPanel.visor = null;
  },
};
