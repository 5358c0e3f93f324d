// La barra lateral con las auditorías de un despacho, las que piden algo, y el panel sin ella.
import type { LimitsView } from '../../app/comun/fila/registros.ts';
import { foto as deEjemplo } from '../../app/principal/fila/ejemplo.ts';
import { CON_PENDIENTES, conAuditorias, DEL_DESPACHO } from '../ejemplos.ts';
import { crearDice, type Escena, enLasDos, lee, pantalla } from '../escena.ts';

/** En la ventana chica la barra toma el lugar del chat, y se abre con su botón. */
const abierta = () =>
  document.getElementById('ver-lateral')!.getAttribute('aria-expanded') === 'true' ||
  document.getElementById('ver-lateral')!.click();

const CASI_LLENO: LimitsView = {
  ...deEjemplo.limites!,
  semana: { pct: 85, renueva: 'el 7 de octubre a las 6 p. m.' },
  ritmo: 'A este ritmo, tus 5 horas no se llenan antes de renovarse: se renuevan hoy a las 2 p. m.',
};

export const lateral: Escena = {
  nombre: 'lateral',
  async tomar(corrida) {
    const { js } = corrida;
    const picar = (selector: string) =>
      js(cual => document.querySelector<HTMLElement>(cual)!.click(), selector);
    await enLasDos(corrida, async sufijo => {
      await conAuditorias(js, DEL_DESPACHO);
      await js(abierta);
      await pantalla(corrida, 'lateral', 'La barra lateral', sufijo);
      await picar('#ver-lateral');
      await pantalla(corrida, 'lateral-escondida', 'Sin la barra lateral', sufijo);

      await js(limite => {
        window.pintarLimites(limite);
        window.plegarLimites(true);
        window.mostrarLateral(false, { guardar: false });
      }, CASI_LLENO);
      await pantalla(corrida, 'limite-aviso', 'El aviso del límite de Claude', sufijo);
      await picar('#aviso-limite');
      await js(() => document.getElementById('limites-lateral')!.scrollIntoView());
      await pantalla(corrida, 'limite-abierto', 'El límite de Claude', sufijo);
      await js(() => window.plegarLimites(false));
      await js('varemo.limites().then(pintarLimites)');

      await conAuditorias(js, CON_PENDIENTES);
      await js(abierta);
      await pantalla(corrida, 'lateral-perdida', 'Una auditoría sin su carpeta', sufijo);
      await picar('#perdida-quitar');
      const pregunta = await lee(js, '.caja-auditoria .pregunta-quita');
      crearDice('lateral')(
        pregunta?.seVe && pregunta.botones.some(([, clase]) => clase === 'quita'),
        `antes de quitar una auditoría de la lista se pregunta: ${pregunta?.texto}`,
      );
      await pantalla(corrida, 'lateral-pregunta', 'La pregunta antes de quitarla', sufijo);
      await conAuditorias(js, []);
    });
  },
};
