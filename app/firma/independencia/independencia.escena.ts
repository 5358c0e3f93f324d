// La independencia de cada persona del equipo: en el calendario de una auditoría y en «Tu cuenta».

import { PANEL } from '../../../photo/ejemplo_panel.ts';
import { crearDice, type Escena, enLasDos, hasta, pantalla } from '../../../photo/escena.ts';
import { enSuParte } from '../../../photo/parte_cuenta.ts';
import { BASE } from '../../calidad/despacho/comun/base.ts';
import { foto as laCalidad } from '../../calidad/despacho/principal/ejemplo/contestar.ts';
import { ejemplo } from '../../calidad/despacho/principal/ejemplo/registro.ts';
import { NOMBRE_TITULAR } from '../../cimientos/nube/comun/palabras.ts';
import { foto as delPanel } from '../../cimientos/panel/principal/ejemplo.ts';
import { conMayuscula } from '../../cimientos/texto/comun/fecha.ts';
import { foto as revisada } from './principal/ejemplo.ts';

const TITULO = '[data-seccion="calendario"] .plegable-boton';
const FILA = '#calendario-filas .fila-lista:has(.independencia-equipo)';

/** A quien mira le falta la suya. */
function porConfirmar() {
  const datos = ejemplo(BASE, new Date(), 'titular', false);
  const { independencia: suya } = datos;
  const personas = suya.personas.map(una => (una.yo ? { ...una, fecha: null } : una));
  return { ...datos, independencia: { ...suya, mia: null, personas } };
}

export const independencia: Escena = {
  nombre: 'independencia',
  abierta: true,
  async tomar(corrida) {
    const dice = crearDice('independencia');
    const { js, clicEn } = corrida;
    const aLaVista = (cual = '') =>
      js(
        (uno: string) => document.querySelector(uno)!.scrollIntoView({ block: 'center' }),
        `${FILA}${cual}`,
      );
    delPanel.visor = { ...PANEL };
    await enLasDos(corrida, async sufijo => {
      await js('varemo.visor().then(pintarVisor)');
      await clicEn(TITULO);
      await aLaVista();
      await pantalla(corrida, 'independencia', 'Falta 1 de 4. Cada quien confirma', sufijo);
      const equipo = await js(
        cual => document.querySelector(cual)!.textContent!,
        `${FILA} .independencia-equipo`,
      );
      dice(
        equipo.includes(conMayuscula(NOMBRE_TITULAR)) && !/el titular/i.test(equipo),
        `quien administra la cuenta, con el nombre que tiene en toda la aplicación${sufijo} (${equipo})`,
      );
      await clicEn(`${FILA} .boton-acento`);
      await aLaVista(' .pregunta-quita');
      await pantalla(corrida, 'independencia-confirmar', 'Queda a tu nombre', sufijo);
      await clicEn(`${FILA} .pregunta-quita .boton-acento`);
      await hasta(js, `document.querySelector('${FILA}').textContent.includes('Confirmada: tu')`);
      await clicEn(`${FILA} .bloque-botones > .boton-vidrio:not(.platicar-tarjeta)`);
      await pantalla(corrida, 'independencia-revisada', 'Revisado con la nube', sufijo);
      dice(revisada.pedidos.splice(0).join() === 'revisar', 'se le pregunta a la nube una vez');
      await clicEn(TITULO);

      laCalidad.calidad = porConfirmar();
      await enSuParte(corrida, 'La calidad del despacho', 'Lo que confirmas', async () => {
        await js(`document.querySelector('[data-bloque="independencia"]').scrollIntoView()`);
        await pantalla(corrida, 'tu-cuenta-calidad', '1 de 4 confirmaron', sufijo);
        await clicEn('.calidad-mia .boton-acento');
        await clicEn('.calidad-mia .pregunta-quita .boton-acento');
        await pantalla(corrida, 'tu-cuenta-calidad-hecha', 'Confirmaste la tuya el', sufijo);
      });
      laCalidad.calidad = null;
    });
    delPanel.visor = null;
  },
};
