// El giro de la empresa contra su sector, con su tamaño y sin él, y lo que cambió entre dos borradores.
import { foto as delPanel } from '../../app/cimientos/panel/principal/ejemplo.ts';
import { ejemplo, type Momento } from '../../app/firma/contexto/comun/ejemplo.ts';
import { paraVer } from '../../app/firma/contexto/comun/ver.ts';
import { PANEL } from '../ejemplo_panel.ts';
import { type Corrida, type Escena, enLasDos, pantalla } from '../escena.ts';

const TITULO = '[data-seccion="contexto"] .plegable-boton';
const FIRMAR = '[data-seccion="firmar"] .plegable-boton';

const ver = async ({ js }: Corrida, momento: Momento) => {
  delPanel.visor = { ...PANEL, contexto: paraVer(ejemplo(momento)) };
  await js('varemo.visor().then(pintarVisor)');
};
const hasta = ({ js }: Corrida, selector: string) =>
  js(`document.querySelector(${JSON.stringify(selector)}).scrollIntoView()`);

export const contexto: Escena = {
  nombre: 'contexto',
  async tomar(corrida) {
    const { js, clicEn } = corrida;
    await ver(corrida, 'listo');
    await clicEn(TITULO);
    await hasta(corrida, '#lista-contexto');
    await pantalla(corrida, 'contexto-giro', '2 fuera de lo típico');
    await hasta(corrida, '#contexto-aprendido');
    await pantalla(corrida, 'contexto-aprendido', 'En 3 de 3');
    for (const [momento, dice] of [
      ['sin_cifras', 'faltan las cifras de la empresa'],
      ['sin_giro', 'constancia de situación fiscal'],
      ['tamano_arriba', 'lo de su tamaño sale de su subsector 431'],
    ] as const) {
      await ver(corrida, momento);
      await hasta(corrida, '#contexto-sector');
      await pantalla(corrida, `contexto-${momento.replace('_', '-')}`, dice);
    }
    await ver(corrida, 'tamano');
    await enLasDos(corrida, async sufijo => {
      await hasta(corrida, '#contexto-tamano');
      await pantalla(corrida, 'contexto-tamano', '23 personas en promedio al mes', sufijo);
      await hasta(corrida, '#contexto-sector-filas');
      await pantalla(corrida, 'contexto-contra-su-tamano', 'Las de su tamaño', sufijo);
    });
    await ver(corrida, 'sin_tamano');
    await enLasDos(corrida, async sufijo => {
      await hasta(corrida, '.contexto-tamano-fila');
      await pantalla(corrida, 'contexto-pregunta', '¿Cuántas personas trabajan', sufijo);
    });
    await clicEn('.contexto-tamano-opciones [data-valor="2"]');
    await hasta(corrida, '.contexto-tamano-fila');
    await pantalla(corrida, 'contexto-elegido', 'Guardado');
    await clicEn(TITULO);

    await clicEn(FIRMAR);
    await enLasDos(corrida, async sufijo => {
      await hasta(corrida, '#firmar-borradores');
      await pantalla(corrida, 'contexto-borradores', 'Año anterior', sufijo);
    });
    await clicEn('#borradores-comparar');
    await js(() => document.querySelector('#borradores-comparar')!.scrollIntoView(false));
    await pantalla(corrida, 'contexto-comparar', 'el borrador de antes y luego el nuevo');
    await clicEn(FIRMAR);
    delPanel.visor = null;
  },
};
