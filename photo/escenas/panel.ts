// El panel de una auditoría a medias, con todo cerrado y con un rubro abierto.
import { foto as delPanel } from '../../app/principal/panel/ejemplo.ts';
import { PANEL } from '../ejemplo_panel.ts';
import { type Escena, enLasDos, pantalla } from '../escena.ts';

export const panel: Escena = {
  nombre: 'panel',
  async tomar(corrida) {
    const { js } = corrida;
    delPanel.visor = PANEL;
    await js('varemo.visor().then(pintarVisor)');
    await enLasDos(corrida, async sufijo => {
      await pantalla(corrida, 'panel', 'El panel', sufijo);
      await js(() => {
        document.querySelector<HTMLElement>('#visor-rubros .plegable-boton')!.click();
        document.querySelector<HTMLElement>('[data-rubro="500"] > button')!.click();
      });
      await pantalla(corrida, 'panel-rubro', 'Los papeles de un rubro', sufijo);
      await js(() => {
        document.querySelector<HTMLElement>('#papeles-cerrar')!.click();
        document.querySelector<HTMLElement>('#visor-rubros .plegable-boton')!.click();
        document.querySelector('#visor')!.scrollTo(0, 0);
      });
    });
    delPanel.visor = null;
    await js('varemo.visor().then(pintarVisor)');
  },
};
