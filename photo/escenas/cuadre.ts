// El cuadre final de los estados: lo que no cuadra, sin cuadrar todavía y cuando todo cuadra.
import { foto as delPanel } from '../../app/cimientos/panel/principal/ejemplo.ts';
import { ejemplo } from '../../app/firma/cuadre/comun/ejemplo.ts';
import type { CuadreFinal } from '../../app/firma/cuadre/comun/registro.ts';
import { paraVer } from '../../app/firma/cuadre/comun/ver.ts';
import { PANEL } from '../ejemplo_panel.ts';
import { type Corrida, type Escena, enLasDos, pantalla } from '../escena.ts';

const TITULO = '[data-seccion="firmar"] .plegable-boton';

const ver = async ({ js }: Corrida, situacion: string, cambios: CuadreFinal = {}) => {
  delPanel.visor = { ...PANEL, cuadre: paraVer({ ...ejemplo(situacion), ...cambios }) };
  await js('varemo.visor().then(pintarVisor)');
};
const arriba = ({ js }: Corrida) =>
  js(() => document.querySelector('#firmar-cuadre')!.scrollIntoView());

export const cuadre: Escena = {
  nombre: 'cuadre',
  async tomar(corrida) {
    const { js, clicEn } = corrida;
    await ver(corrida, 'con_diferencias');
    await enLasDos(corrida, async sufijo => {
      await clicEn(TITULO);
      await arriba(corrida);
      await pantalla(corrida, 'cuadre-diferencias', '6 cifras no cuadran', sufijo);
      await clicEn('#ver-mas-cuadre');
      await js(() => document.querySelector('[data-tipo="a_mano"]')!.scrollIntoView(false));
      await pantalla(corrida, 'cuadre-abierto', 'Se cotejan a mano', sufijo);
      await js(() => document.querySelector('#cuadre-botones')!.scrollIntoView(false));
      await pantalla(corrida, 'cuadre-archivos', 'Lo dictaminado de 2025', sufijo);
      await clicEn('#ver-mas-cuadre');
      await clicEn(TITULO);
    });
    await clicEn(TITULO);
    const despues: CuadreFinal = { despues: 1, unidad: 'miles de pesos' };
    for (const [nombre, situacion, cambios, dice] of [
      ['sin-cuadrar', 'sin_cuadrar', {}, 'Cuando llegue el borrador final'],
      ['cuadra', 'cuadra', {}, 'Cuadra lo que se revisó'],
      ['cuadraba', 'cuadra', despues, 'cuádralo otra vez antes de firmar'],
    ] as const) {
      await ver(corrida, situacion, cambios);
      await arriba(corrida);
      await pantalla(corrida, `cuadre-${nombre}`, dice);
    }
    await clicEn(TITULO);
    delPanel.visor = null;
  },
};
