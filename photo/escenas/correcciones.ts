// Lo que chocó con un aviso del asistente: lo que espera a quien decide, la carta del socio y qué tanto
// aciertan los avisos.
import { foto as delPanel } from '../../app/cimientos/panel/principal/ejemplo.ts';
import { CORRECCIONES } from '../ejemplo_correcciones.ts';
import { PANEL } from '../ejemplo_panel.ts';
import { type Escena, enLasDos, pantalla } from '../escena.ts';

export const correcciones: Escena = {
  nombre: 'correcciones',
  async tomar(corrida) {
    const { js, clicEn } = corrida;
    const alPrincipio = (donde: string) =>
      js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'start' }), donde);
    delPanel.visor = { ...PANEL, correcciones: CORRECCIONES };
    await js('varemo.visor().then(pintarVisor)');
    await enLasDos(corrida, async sufijo => {
      await clicEn('#aviso-socio .aviso-cabeza');
      await alPrincipio('#aviso-socio');
      await pantalla(corrida, 'aviso-socio', '2 correcciones esperan al socio', sufijo);
      await clicEn('#aviso-socio .aviso-botones button');
      await pantalla(corrida, 'sostenido-espera', 'Dejar a su costo', sufijo);
      await clicEn('#sostenido-socio .sub-boton');
      await alPrincipio('#sostenido-socio');
      await pantalla(corrida, 'sostenido-socio', 'Lo que se sostuvo contra un aviso', sufijo);
      await clicEn('#lista-sostenido .plegable-boton');
      await clicEn('#lista-trabaja .plegable-boton');
      await clicEn('#trabaja-avisos .sub-boton');
      await clicEn('#avisos-tablero .fila-cabeza');
      await pantalla(corrida, 'avisos-tablero', 'Suena de más', sufijo);
      await js('cerrarTodo()');
    });
    delPanel.visor = null;
    await js('varemo.visor().then(pintarVisor)');
  },
};
