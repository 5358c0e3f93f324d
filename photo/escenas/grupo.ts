// «El grupo»: cada componente con quién lo audita, cuando ya pasó la fecha del informe, y sin ninguno anotado.
import { foto as delPanel } from '../../app/cimientos/panel/principal/ejemplo.ts';
import { type Caso, ejemplo } from '../../app/firma/grupo/comun/ejemplo.ts';
import { verGrupo } from '../../app/firma/grupo/comun/ver.ts';
import { PANEL } from '../ejemplo_panel.ts';
import { type Escena, enLasDos, pantalla } from '../escena.ts';

const TITULO = '[data-seccion="grupo"] .plegable-boton';

export const grupo: Escena = {
  nombre: 'grupo',
  async tomar(corrida) {
    const { js, clicEn } = corrida;
    const ver = async (caso: Caso) => {
      delPanel.visor = { ...PANEL, grupo: verGrupo({ grupo: ejemplo(caso) }) };
      await js('varemo.visor().then(pintarVisor)');
    };
    const acercar = (cual: string) =>
      js(lugar => document.querySelector(lugar)!.scrollIntoView(), cual);
    await ver('con_componentes');
    await enLasDos(corrida, async sufijo => {
      await clicEn(TITULO);
      await acercar('#lista-grupo');
      await pantalla(corrida, 'grupo', 'sus cuatro pasos, del 10 de noviembre', sufijo);
      await acercar('[data-componente="C4"]');
      await pantalla(corrida, 'grupo-abajo', 'otro que el del grupo', sufijo);
      await clicEn(TITULO);
    });
    await clicEn(TITULO);
    await acercar('#lista-grupo');
    await ver('vencido');
    await pantalla(corrida, 'grupo-tarde', 'Ya pasó la fecha del informe del grupo');
    await ver('sin_componentes');
    await pantalla(corrida, 'grupo-sin-componentes', 'El asistente las toma de la consolidación');
    await clicEn(TITULO);
    delPanel.visor = null;
  },
};
