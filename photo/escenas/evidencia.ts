// Lo fuerte de la evidencia y lo que se concluye de cada riesgo, al final de «Antes de firmar».
import { foto as delPanel } from '../../app/cimientos/panel/principal/ejemplo.ts';
import { ejemploOrigen, QUIEN } from '../../app/firma/evidencia/comun/ejemplo.ts';
import { verEvidencia } from '../../app/firma/evidencia/comun/ver.ts';
import { PANEL } from '../ejemplo_panel.ts';
import { type Escena, enLasDos, pantalla } from '../escena.ts';

const TITULO = '[data-seccion="firmar"] .plegable-boton';
const CONCLUSION =
  'El inventario de lento movimiento está bien valuado: se probó con las ventas de enero y su toma física.';

export const evidencia: Escena = {
  nombre: 'evidencia',
  async tomar(corrida) {
    const { js, clicEn } = corrida;
    const pintar = () => js('varemo.visor().then(pintarVisor)');
    const alPrincipio = (donde: string) =>
      js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'start' }), donde);
    delPanel.visor = PANEL;
    await pintar();
    await enLasDos(corrida, async sufijo => {
      await clicEn(TITULO);
      await alPrincipio('#firmar-semaforo');
      await pantalla(corrida, 'semaforo-evidencia', 'Pide más', sufijo);
      await alPrincipio('#firmar-riesgos');
      await pantalla(corrida, 'semaforo-riesgos', 'Es significativo', sufijo);
      await clicEn('[data-id="RS1a2b3c"] .boton-acento');
      await pantalla(corrida, 'semaforo-concluir', 'memorándum de finalización', sufijo);
      if (sufijo) await clicEn('.semaforo-concluir .boton-texto');
      else {
        await js(
          ([dice, quien]) => {
            const [caja, nombre] = document.querySelectorAll<HTMLInputElement>(
              '.semaforo-concluir .campo',
            );
            Object.assign(caja!, { value: dice });
            Object.assign(nombre!, { value: quien });
          },
          [CONCLUSION, QUIEN] as const,
        );
        await clicEn('.semaforo-concluir .boton-acento');
        await js(() =>
          document.querySelector('#riesgos-mensaje')!.scrollIntoView({ block: 'center' }),
        );
        await pantalla(corrida, 'semaforo-concluido', 'Conclusión guardada.');
      }
      await clicEn(TITULO);
    });
    delPanel.visor = {
      ...PANEL,
      evidencia: verEvidencia({ evidencia: ejemploOrigen() }),
    };
    await pintar();
    await clicEn(TITULO);
    await alPrincipio('#semaforo-filas > :nth-child(2)');
    await pantalla(corrida, 'origen-semaforo', 'El SAT la tiene cancelada');
    await clicEn('#firmar-semaforo .como-funciona > summary');
    await pantalla(corrida, 'origen-como-funciona', 'lo anota el asistente del papel al abrirlo');
    await clicEn('#firmar-semaforo .como-funciona > summary');
    await clicEn(TITULO);
    delPanel.visor = null;
    await pintar();
  },
};
