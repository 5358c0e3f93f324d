// El panel de una auditoría a medias, con todo cerrado y con un rubro abierto.
import { foto as delPanel } from '../../app/principal/panel/ejemplo.ts';
import { PANEL } from '../ejemplo_panel.ts';
import { type Escena, enLasDos, pantalla } from '../escena.ts';

const LISTAS = {
  destraba: 'Lo que más destraba',
  visitas: 'Las visitas',
  falta: 'Los papeles a los que les falta algo',
  revisar: 'Los papeles para revisar',
};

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
      for (const [clave, donde] of Object.entries(LISTAS)) {
        const abrir = (cual: string) =>
          document.querySelector<HTMLElement>(`[data-seccion="${cual}"] .plegable-boton`)!.click();
        await js(abrir, clave);
        await js(
          (cual: string) => document.querySelector(`[data-seccion="${cual}"]`)!.scrollIntoView(),
          clave,
        );
        await pantalla(corrida, `panel-${clave}`, donde, sufijo);
        await js(abrir, clave);
      }
      await js(() => document.querySelector('#visor')!.scrollTo(0, 0));
    });
    delPanel.visor = null;
    await js('varemo.visor().then(pintarVisor)');
  },
};
