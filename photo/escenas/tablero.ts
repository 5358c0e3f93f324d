// «Cómo trabaja cada papel», con cada una de sus partes abierta.

import { foto as delPanel } from '../../app/cimientos/panel/principal/ejemplo.ts';
import { vistaTablero } from '../../app/fila/tablero/comun/vista.ts';
import { PANEL } from '../ejemplo_panel.ts';
import { TABLERO } from '../ejemplo_tablero.ts';
import { type Escena, enLasDos, pantalla } from '../escena.ts';

const PARTES: readonly (readonly [nombre: string, donde: string, boton: string])[] = [
  ['papeles', 'Cómo trabaja cada papel', '#trabaja-papeles .sub-boton'],
  ['costo', 'Lo que llevó cada papel', '#trabaja-costo .sub-boton'],
  ['explica', 'Por qué un papel tarda más', '#trabaja-explica summary'],
];

export const tablero: Escena = {
  nombre: 'tablero',
  async tomar(corrida) {
    const { js, clicEn } = corrida;
    delPanel.visor = { ...PANEL, tablero: vistaTablero(TABLERO, null, null) };
    await js('varemo.visor().then(pintarVisor)');
    await clicEn('#lista-trabaja .plegable-boton');
    await enLasDos(corrida, async sufijo => {
      for (const [nombre, donde, boton] of PARTES) {
        await clicEn(boton);
        await js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'start' }), boton);
        await pantalla(corrida, `trabaja-${nombre}`, donde, sufijo);
        await clicEn(boton);
      }
    });
    delPanel.visor = null;
    await js('cerrarTodo()');
    await js('varemo.visor().then(pintarVisor)');
  },
};
