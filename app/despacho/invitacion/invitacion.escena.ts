// Entrar al despacho con una invitación, desde una compu que todavía no es de ninguno.

import {
  crearDice,
  type Escena,
  enHoja,
  enLasDos,
  hasta,
  lee,
  pantalla,
} from '../../../photo/escena.ts';
import { foto as deLaNube } from '../../cimientos/nube/principal/ejemplo.ts';
import { foto as deLaGuia } from '../../compu/guia/principal/ejemplo.ts';

const PEGADA = `inv_${'Ejemplo0'.repeat(3)}.llave-de-ejemplo`;

export const invitacion: Escena = {
  nombre: 'invitacion',
  // Walks the same invitation through two entrances, the account sheet and the guide, by changing
  // the state of the shared examples between screens.
  async tomar(corrida) {
    const { js, clicEn, app } = corrida;
    // Saved before anything is changed, so that connecting can later be shown by putting the
    // original account back.
    const antes = deLaNube.cuenta;
    const conectar = async (donde: string) => {
      await clicEn(`${donde} .campo`);
      await app.ventana.escribir(PEGADA);
      await clicEn(`${donde} .boton-acento`);
    };
    await enLasDos(corrida, async sufijo => {
      deLaNube.cuenta = 'sin-nube';
      await js(`mostrar('asistente'), varemo.cuenta().then(pintarCuenta)`);
      await pantalla(corrida, 'sin-despacho', '¿Te invitaron a un despacho?', sufijo);
      const vacia = await lee(js, '#visor-vacio');
      const titulo = await lee(js, '#visor-titulo');
      // Joining the buttons that have a class must give exactly one pair, so a second highlighted
      // button would also fail the check.
      crearDice('gustos2')(
        titulo?.texto === 'Todavía no hay auditorías' &&
          vacia?.texto.includes('empresa inventada') &&
          vacia.botones.at(-1)?.[0] === 'Probar con una auditoría de ejemplo' &&
          vacia.botones.filter(([, clase]) => clase).join() === 'Nueva auditoría,principal',
        `sin auditorías, la tarjeta también ofrece la de ejemplo, hasta abajo, y lo principal es dar de alta${sufijo} (${JSON.stringify(vacia?.botones)})`,
      );
      await enHoja(corrida, '#vacio-cuenta', 'cuenta', async () => {
        await pantalla(corrida, 'conectar-despacho', 'Pega aquí la invitación', sufijo);
        // Switched after the empty form is photographed and before the code is sent, so the
        // account is already connected when the page asks again.
        deLaNube.cuenta = antes;
        await conectar('#cuenta .personas-forma');
        await pantalla(corrida, 'conectado', 'tu compu ya es del', sufijo);
      });

      deLaGuia.momento = 'despacho';
      await js(`mostrar('guia')`);
      await hasta(js, `document.querySelector('[data-paso="despacho"] .campo')`);
      // Al entrar, ahí mismo se ofrece subir el libro que le falta al despacho.
      Object.assign(deLaGuia, { momento: 'avisos', sinNia: true });
      // The guide's state is changed just before this, while the page still shows the earlier
      // step; connecting is what brings the new one into view.
      await conectar('[data-paso="despacho"]');
      await pantalla(corrida, 'q4-guia-nia', '¿Tienen el libro de las NIA?', sufijo);
      const paso = await lee(js, '.paso-guia[data-paso="despacho"]');
      crearDice('q4')(
        paso?.botones.some(([uno]) => uno === 'Subir el libro'),
        `al conectar el despacho, la oferta de subir su libro de las NIA (${JSON.stringify(paso?.botones)})`,
      );
      // The guide example is shared, so it is put back before the callback runs again or another
      // scene uses it.
      Object.assign(deLaGuia, { momento: null, sinNia: false });
      await js(`mostrar('asistente'), varemo.guia().then(ponerGuia)`);
    });
  },
};
