// Cuánto puede hacer el equipo, y el aviso de la auditoría que no alcanza.
import { foto as delPanel } from '../../app/cimientos/panel/principal/ejemplo.ts';
import { PANEL } from '../ejemplo_panel.ts';
import { type Escena, enHoja, enLasDos, pantalla } from '../escena.ts';

const capacidad = {
  texto:
    'Con lo que hay, no alcanza para el informe (12 de octubre de 2026): faltan unos 9 papeles de la final. Qué hacer, en Tu equipo.',
};

export const laCapacidad: Escena = {
  nombre: 'capacidad',
  async tomar(corrida) {
    const { js, clicEn } = corrida;
    delPanel.visor = { ...PANEL, capacidad, capacidadBoton: 'No alcanza para una auditoría' };
    await js('varemo.visor().then(pintarVisor)');
    await enLasDos(corrida, async sufijo => {
      await clicEn('#aviso-capacidad .aviso-cabeza');
      await js(() =>
        document.querySelector('#aviso-capacidad')!.scrollIntoView({ block: 'center' }),
      );
      await pantalla(corrida, 'capacidad-aviso', 'faltan unos 9 papeles de la final', sufijo);
      await enHoja(corrida, '#ver-capacidad', 'equipo', () =>
        pantalla(corrida, 'capacidad', 'Tu equipo', sufijo),
      );
      await clicEn('#aviso-capacidad .aviso-cabeza');
    });
    delPanel.visor = PANEL;
    await js('varemo.visor().then(pintarVisor)');
    delPanel.visor = null;
    await js('varemo.visor().then(pintarVisor)');
  },
};
