// Mejorar un papel terminado: la hoja con lo ya pedido, la versión de una persona ya comparada, lo que entró
// solo y lo que mejoró el equipo.
import { foto as delPanel } from '../../app/cimientos/panel/principal/ejemplo.ts';
import { MEJORAS } from '../ejemplo_mejoras.ts';
import { PANEL } from '../ejemplo_panel.ts';
import { type Escena, enLasDos, hasta, pantalla } from '../escena.ts';

const SECCION = '[data-seccion="mejoras"] .plegable-boton';
const AVISO = '#aviso-mejoras .aviso-cabeza';

export const mejorar: Escena = {
  nombre: 'mejorar',
  async tomar(corrida) {
    const { js, clicEn } = corrida;
    await js(`localStorage.removeItem('varemo-mejoras-vistas')`);
    delPanel.visor = { ...PANEL, mejoras: MEJORAS };
    await js('varemo.visor().then(pintarVisor)');
    const seVe = (selector: string, si: boolean) =>
      hasta(js, `document.querySelector('${selector}').hidden === ${!si}`);
    await clicEn('[data-seccion="revisar"] .plegable-boton');
    await enLasDos(corrida, async sufijo => {
      await clicEn('#revisar-filas [data-estado="listo"] .boton-mejorar');
      await seVe('#mejora', true);
      await pantalla(corrida, 'mejorar', 'Guardar para la rutina', sufijo);
      await js(`document.querySelector('#mejora-quien').value = 'Ana Ruiz'`);
      await js(`document.querySelector('#mejora-texto').value = 'Pon la fecha del corte.'`);
      await clicEn('#mejora-ya');
      await pantalla(corrida, 'mejorar-ya', 'Mejora para “Memorándum', sufijo);
      await js(`document.querySelector('#mejora .pregunta-quita').cerrarPregunta()`);
      await clicEn('#mejora-yo');
      await seVe('#mejora-cambios', true);
      await pantalla(corrida, 'mejorar-yo', 'Lo que cambió · 6', sufijo);
      await clicEn('#mejora-cerrar');
      await seVe('#mejora', false);
    });
    await clicEn('[data-seccion="revisar"] .plegable-boton');
    await enLasDos(corrida, async sufijo => {
      await clicEn(AVISO);
      await pantalla(corrida, 'mejorar-entro', 'Se probó con', sufijo);
      await clicEn(AVISO);
      await clicEn(SECCION);
      await js(() => document.querySelector('#lista-mejoras')!.scrollIntoView());
      await pantalla(corrida, 'mejorar-equipo', 'lo pidió para la rutina', sufijo);
      await clicEn(SECCION);
    });
    delPanel.visor = null;
    await js('varemo.visor().then(pintarVisor)');
  },
};
