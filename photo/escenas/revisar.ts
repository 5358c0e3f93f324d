// La hoja con que se revisa y se aprueba un papel: con pendientes, sin que se pueda, y cambiado por fuera.
import { foto as delPanel } from '../../app/principal/panel/ejemplo.ts';
import { foto as deLaRevision, FUERA } from '../../app/principal/revision/ejemplo.ts';
import { PANEL } from '../ejemplo_panel.ts';
import { type Escena, enLasDos, hasta, pantalla } from '../escena.ts';

const REVISAR = '#revisar-filas [data-estado="listo"] .boton-acento';

export const revisar: Escena = {
  nombre: 'revisar',
  async tomar(corrida) {
    const { js, clicEn } = corrida;
    delPanel.visor = PANEL;
    await js('varemo.visor().then(pintarVisor)');
    await clicEn('[data-seccion="revisar"] .plegable-boton');
    const seVe = (si: boolean) => hasta(js, `document.querySelector('#aprobar').hidden === ${!si}`);
    await enLasDos(corrida, async sufijo => {
      for (const [nombre, cambio, dice] of [
        ['revisar', null, 'Aprobar con 2 pendientes'],
        ['revisar-fuera', FUERA, 'Cambió fuera de Varemo'],
      ] as const) {
        deLaRevision.cambio = cambio;
        await clicEn(REVISAR);
        await seVe(true);
        await pantalla(corrida, nombre, dice, sufijo);
        await clicEn('#aprobar-cerrar');
        await seVe(false);
      }
    });
    deLaRevision.cambio = null;
    await clicEn('[data-seccion="revisar"] .plegable-boton');
    delPanel.visor = null;
    await js('varemo.visor().then(pintarVisor)');
  },
};
