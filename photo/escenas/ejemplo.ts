// La auditoría de ejemplo: donde se ofrece, lo que pregunta y su letrero.
import { LETRERO } from '../../app/comun/ejemplo/panel.ts';
import { foto as delPanel } from '../../app/principal/panel/ejemplo.ts';
import { PANEL } from '../ejemplo_panel.ts';
import { conAuditorias, DEL_DESPACHO } from '../ejemplos.ts';
import { type Escena, enLasDos, pantalla } from '../escena.ts';
import { hasta } from '../pagina.ts';

export const ejemplo: Escena = {
  nombre: 'ejemplo',
  async tomar(corrida) {
    const { js } = corrida;
    const picar = (selector: string) =>
      js(cual => document.querySelector<HTMLElement>(cual)!.click(), selector);
    const pintar = () => js('varemo.visor().then(pintarVisor)');
    await enLasDos(corrida, async sufijo => {
      await conAuditorias(js, []);
      await hasta(js, `!!document.querySelector('[data-ejemplo=vacio] button')`);
      await pantalla(corrida, 'ejemplo-oferta', 'El panel sin auditorías', sufijo);
      await picar('[data-ejemplo=vacio] button');
      await pantalla(corrida, 'ejemplo-pregunta', 'Antes de armar la de ejemplo', sufijo);
      await picar('#visor-vacio .pregunta-quita button');

      await conAuditorias(js, DEL_DESPACHO);
      delPanel.visor = { ...PANEL, ejemplo: LETRERO };
      await pintar();
      await picar('.ejemplo-como summary');
      await pantalla(corrida, 'ejemplo', 'La auditoría de ejemplo', sufijo);
      await picar('.ejemplo-como summary');
      await picar('#ejemplo-botones .peligro');
      await pantalla(corrida, 'ejemplo-quitar', 'Antes de quitar la de ejemplo', sufijo);
      await picar('#letrero-ejemplo .pregunta-quita button');
      delPanel.visor = null;
      await pintar();
    });
    await conAuditorias(js, []);
  },
};
