// La auditoría de ejemplo: donde se ofrece, lo que pregunta y su letrero.
import { LETRERO } from '../../app/auditorias/ejemplo/comun/panel.ts';
import { foto as delPanel } from '../../app/cimientos/panel/principal/ejemplo.ts';
import { PANEL } from '../ejemplo_panel.ts';
import { conAuditorias, DEL_DESPACHO } from '../ejemplos.ts';
import { type Escena, enLasDos, pantalla } from '../escena.ts';
import { hasta } from '../pagina.ts';

export const ejemplo: Escena = {
  nombre: 'ejemplo',
  async tomar(corrida) {
    const { js, clicEn } = corrida;
    const pintar = () => js('varemo.visor().then(pintarVisor)');
    await enLasDos(corrida, async sufijo => {
      await conAuditorias(js, []);
      await hasta(js, `!!document.querySelector('[data-ejemplo=vacio] button')`);
      await pantalla(corrida, 'ejemplo-oferta', 'Da de alta tu primera auditoría', sufijo);
      await clicEn('[data-ejemplo=vacio] button');
      await pantalla(corrida, 'ejemplo-pregunta', '¿Abrir una auditoría de ejemplo?', sufijo);
      await clicEn('#visor-vacio .pregunta-quita button');

      await conAuditorias(js, DEL_DESPACHO);
      delPanel.visor = { ...PANEL, ejemplo: LETRERO };
      await pintar();
      await clicEn('.ejemplo-como summary');
      await pantalla(corrida, 'ejemplo', 'Todo lo de aquí es inventado', sufijo);
      await clicEn('.ejemplo-como summary');
      await clicEn('#ejemplo-botones .peligro');
      await pantalla(corrida, 'ejemplo-quitar', '¿Quitar la auditoría de ejemplo?', sufijo);
      await clicEn('#letrero-ejemplo .pregunta-quita button');
      delPanel.visor = null;
      await pintar();
    });
    await conAuditorias(js, []);
  },
};
