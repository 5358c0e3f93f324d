// Los expertos del despacho, los documentos del cierre con lo que le falta a cada uno, y las cartas a los abogados.
import { foto as delPanel } from '../../app/cimientos/panel/principal/ejemplo.ts';
import { PANEL } from '../ejemplo_panel.ts';
import { type Escena, enLasDos, pantalla } from '../escena.ts';

const TITULO = '[data-seccion="firmar"] .plegable-boton';

export const cierre: Escena = {
  nombre: 'cierre',
  async tomar(corrida) {
    const { js, clicEn } = corrida;
    delPanel.visor = PANEL;
    await js('varemo.visor().then(pintarVisor)');
    await enLasDos(corrida, async sufijo => {
      await clicEn(TITULO);
      await js(() => document.querySelector('#firmar-experto')!.scrollIntoView());
      await pantalla(corrida, 'expertos', 'Cálculos actuariales', sufijo);
      await js(() =>
        document.querySelector('[data-doc="gobierno"]')!.scrollIntoView({ block: 'center' }),
      );
      await pantalla(corrida, 'cierre', 'las prácticas contables (inciso a)', sufijo);
      await js(() => document.querySelector('#firmar-abogados')!.scrollIntoView());
      await pantalla(corrida, 'abogados', 'Llegó directo', sufijo);
      await clicEn(TITULO);
    });
    delPanel.visor = null;
  },
};
