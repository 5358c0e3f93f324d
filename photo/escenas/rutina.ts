// La rutina del día: dónde se escoge cuándo corre, lo que pregunta antes y lo que avisa.
import type { AvisoDeRutina } from '../../app/comun/rutina/puente.ts';
import { foto as delPanel } from '../../app/principal/panel/ejemplo.ts';
import { PANEL } from '../ejemplo_panel.ts';
import { type Escena, enLasDos, pantalla } from '../escena.ts';

const AVISO: AvisoDeRutina = {
  tipo: 'pregunta',
  pct: 95,
  renueva: 'el 7 de octubre a las 6 p. m.',
};

export const rutina: Escena = {
  nombre: 'rutina',
  async tomar(corrida) {
    const { js } = corrida;
    delPanel.visor = PANEL;
    await js('varemo.visor().then(pintarVisor)');
    const picar = (selector: string) =>
      js(cual => document.querySelector<HTMLElement>(cual)!.click(), selector);
    await enLasDos(corrida, async sufijo => {
      await picar('#rutina-boton');
      await pantalla(corrida, 'rutina', 'Cuándo corre la rutina', sufijo);
      await picar('#rutina-listo');
      await pantalla(corrida, 'rutina-pregunta', 'Antes de que corra sola', sufijo);
      await picar('#rutina-cancelar');
      await js(aviso => window.avisarRutina(aviso), AVISO);
      await pantalla(corrida, 'rutina-aviso', 'Lo que la rutina pregunta', sufijo);
      await picar('#aviso-rutina button');
    });
    delPanel.visor = null;
    await js('varemo.visor().then(pintarVisor)');
  },
};
