// La rutina del día: dónde se escoge cuándo corre, lo que pregunta antes y lo que avisa.

import { foto as delPanel } from '../../app/cimientos/panel/principal/ejemplo.ts';
import type { AvisoDeRutina } from '../../app/fila/rutina/comun/puente.ts';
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
    const { js, clicEn } = corrida;
    delPanel.visor = PANEL;
    await js('varemo.visor().then(pintarVisor)');
    await enLasDos(corrida, async sufijo => {
      await clicEn('#rutina-boton');
      await pantalla(corrida, 'rutina', 'Rutina del día', sufijo);
      await clicEn('#rutina-listo');
      await pantalla(corrida, 'rutina-pregunta', '¿Que corra sola?', sufijo);
      await clicEn('#rutina-panel .pregunta-quita .boton-texto');
      await clicEn('#rutina-cancelar');
      await js(aviso => window.avisarRutina(aviso), AVISO);
      // En la ventana chica queda debajo de lo que espera.
      await js(() => document.querySelector('#aviso-rutina')!.scrollIntoView({ block: 'nearest' }));
      await pantalla(corrida, 'rutina-aviso', '95 %', sufijo);
      await clicEn('#aviso-rutina button');
    });
    delPanel.visor = null;
    await js('varemo.visor().then(pintarVisor)');
  },
};
