// La barra lateral con las auditorías de un despacho, las que piden algo, y el panel sin ella.
import type { LimitsView } from '../../app/fila/turnos/comun/registros.ts';
import { foto as deEjemplo } from '../../app/fila/turnos/principal/ejemplo.ts';
import { CON_PENDIENTES, conAuditorias, DEL_DESPACHO } from '../ejemplos.ts';
import { conLateral, crearDice, type Escena, enLasDos, lee, pantalla } from '../escena.ts';

const CASI_LLENO: LimitsView = {
  ...deEjemplo.limites!,
  semana: { pct: 85, renueva: 'el 7 de octubre a las 6 p. m.' },
  ritmo: 'A este ritmo, tus 5 horas no se llenan antes de renovarse: se renuevan hoy a las 2 p. m.',
};

export const lateral: Escena = {
  nombre: 'lateral',
  async tomar(corrida) {
    const { js, clicEn } = corrida;
    await enLasDos(corrida, async sufijo => {
      await conAuditorias(js, DEL_DESPACHO);
      await conLateral(corrida, () =>
        pantalla(corrida, 'lateral', 'Constructora y Arrendadora Modelo del Pacífico', sufijo),
      );
      if (!sufijo) await clicEn('#ver-lateral');
      await pantalla(corrida, 'lateral-escondida', 'Elige una auditoría', sufijo);

      await js(limite => {
        window.pintarLimites(limite);
      }, CASI_LLENO);
      await pantalla(corrida, 'limite-aviso', '85 %', sufijo);
      await clicEn('#aviso-limite');
      await clicEn('#limites-boton');
      await js(() => document.getElementById('limites-lateral')!.scrollIntoView());
      await pantalla(corrida, 'limite-abierto', CASI_LLENO.ritmo!, sufijo);
      await clicEn('#limites-boton');
      await js('varemo.limites().then(pintarLimites)');

      await conAuditorias(js, CON_PENDIENTES);
      await js(() => document.getElementById('lateral')!.scrollTo(0, 0));
      await pantalla(corrida, 'lateral-perdida', 'No encuentro su carpeta', sufijo);
      await clicEn('#perdida-quitar');
      const pregunta = await lee(js, '.caja-auditoria .pregunta-quita');
      crearDice('lateral')(
        pregunta?.seVe && pregunta.botones.some(([, clase]) => clase === 'quita'),
        `antes de quitar una auditoría de la lista se pregunta: ${pregunta?.texto}`,
      );
      await pantalla(corrida, 'lateral-pregunta', '¿Quitar', sufijo);
      await clicEn('.caja-auditoria .pregunta-quita .boton-texto');
      if (sufijo) await clicEn('#ver-lateral');
      await conAuditorias(js, []);
    });
  },
};
