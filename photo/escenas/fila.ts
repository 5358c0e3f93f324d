// Lo que la fila de papeles avisa y pregunta arriba del panel.

import { foto as delPanel } from '../../app/cimientos/panel/principal/ejemplo.ts';
import { type CualPregunta, preguntaEnergia } from '../../app/fila/turnos/comun/energia.ts';
import { paraElVisor } from '../../app/fila/turnos/comun/memoria/espera.ts';
import { PANEL } from '../ejemplo_panel.ts';
import { type Escena, enLasDos, pantalla } from '../escena.ts';

const AHORA = new Date(2026, 9, 4, 12).getTime();
const ESPERA = {
  ...{
    llave: 'valuacion',
    papel: 'Valuación a costo promedio',
    trabajo: PANEL.trabajo,
    corrida: null,
  },
  desde: new Date(AHORA - 7 * 60_000).toISOString(),
};
const memoria = paraElVisor(
  { papeles: [ESPERA], primero: ESPERA },
  {
    apps: [
      { nombre: 'Google Chrome', bytes: 0, tamano: '2.1 GB' },
      { nombre: 'Microsoft Excel', bytes: 0, tamano: '1.2 GB' },
      { nombre: 'WhatsApp', bytes: 0, tamano: '640 MB' },
    ],
    ...{ abierta: PANEL.trabajo, ahora: AHORA, dias: 12, esWindows: false },
  },
);

export const fila: Escena = {
  nombre: 'fila',
  async tomar(corrida) {
    const { js, clicEn } = corrida;
    const corridas = PANEL.corridas!.map(una =>
      una.papel === ESPERA.papel ? { ...una, espera_tipo: 'memoria' } : una,
    );
    delPanel.visor = { ...PANEL, memoria, corridas };
    await js('varemo.visor().then(pintarVisor)');
    await enLasDos(corrida, async sufijo => {
      await clicEn('#aviso-memoria .aviso-cabeza');
      await pantalla(corrida, 'memoria', 'Papeles esperando memoria libre', sufijo);
      await clicEn('#aviso-memoria .aviso-cabeza');
      for (const cual of ['pila', 'datos', 'red'] satisfies CualPregunta[]) {
        const pregunta = { cual, ...preguntaEnergia(cual, 62) };
        await js(suya => window.preguntarEnergia(suya), pregunta);
        await pantalla(corrida, `energia-${cual}`, pregunta.titulo, sufijo);
      }
      await js(() => window.preguntarEnergia(null));
    });
    delPanel.visor = null;
    await js('varemo.visor().then(pintarVisor)');
  },
};
