// El modo tutor al revisar un papel: la explicación con su pregunta, lo que dice al contestarla, y su ajuste.
import { foto as delPanel } from '../../app/cimientos/panel/principal/ejemplo.ts';
import { foto as delTutor } from '../../app/papeles/tutor/principal/ejemplo.ts';
import { PANEL } from '../ejemplo_panel.ts';
import { type Escena, enLasDos, hasta, pantalla } from '../escena.ts';

const REVISAR = '#revisar-filas [data-estado="listo"] .boton-acento';
const RECARGAR = 'varemo.visor().then(pintarVisor)';

export const tutor: Escena = {
  nombre: 'tutor',
  async tomar(corrida) {
    const { js, clicEn } = corrida;
    const seVe = (cual: string) =>
      hasta(js, `!!document.querySelector('${cual}')?.checkVisibility()`);
    const PREGUNTA = '#aprobar-tutor details:has(.tutor-opciones)';
    delPanel.visor = PANEL;
    await js(RECARGAR);
    await clicEn('[data-seccion="revisar"] .plegable-boton');
    await enLasDos(corrida, async sufijo => {
      for (const [caso, opcion, dice] of [
        ['ficha', 1, 'No exactamente'],
        ['lector', 1, 'Así es'],
      ] as const) {
        Object.assign(delTutor, { activo: true, caso, contestada: false });
        await clicEn(REVISAR);
        await seVe('#aprobar-tutor');
        await pantalla(corrida, `tutor-${caso}`, 'Para aprender de este papel', sufijo);
        await clicEn(`${PREGUNTA} > summary`);
        await clicEn(`.tutor-opciones > :nth-child(${opcion})`);
        await clicEn(`${PREGUNTA} .bloque-botones > :last-child`);
        await seVe('.tutor-resultado');
        await js(`document.querySelector('.tutor-resultado').scrollIntoView({ block: 'center' })`);
        await pantalla(corrida, `tutor-${caso}-contestado`, dice, sufijo);
        await clicEn('#aprobar-cerrar');
      }
    });
    await clicEn(REVISAR);
    await pantalla(corrida, 'tutor-ya', 'Ya contestaste la pregunta de este papel.');
    await clicEn('#aprobar-tutor > .renglon-titulo > button');
    await pantalla(corrida, 'tutor-apagar', '¿Apagar el modo tutor?');
    await clicEn('#aprobar-tutor .pregunta-quita button:last-of-type');
    await clicEn('#aprobar-cerrar');
    await clicEn('#tutor-boton');
    await seVe('#tutor-casilla');
    await pantalla(corrida, 'tutor-ajuste', 'Explicarme cada papel que reviso');
    await clicEn('#tutor-ajuste-cerrar');
    // Al abrir su ajuste se vuelve a leer: sin candado, el botón se va.
    Object.assign(delTutor, { activo: false, apagado: false });
    await clicEn('#tutor-boton');
    await seVe('#tutor-casilla');
    await clicEn('#tutor-ajuste-cerrar');
    await clicEn('[data-seccion="revisar"] .plegable-boton');
    delPanel.visor = null;
    await js(RECARGAR);
  },
};
