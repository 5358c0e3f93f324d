// «Tu celular», en «Tu cuenta»: emparejar uno con su código, y quitarle el acceso.
import { foto as losCelulares } from '../../app/distancia/celular/principal/ejemplo.ts';
import { crearDice, type Escena, enLasDos, hasta, pantalla } from '../escena.ts';
import { enSuParte } from '../parte_cuenta.ts';

const CELULAR = 'Tu celular';

export const celular: Escena = {
  nombre: 'celular',
  async tomar(corrida) {
    const { js, clicEn } = corrida;
    const dice = crearDice('celular');
    const llevar = (donde: string, block: ScrollLogicalPosition = 'center') =>
      js(
        (selector, lugar) => document.querySelector(selector)!.scrollIntoView({ block: lugar }),
        donde,
        block,
      );
    await enLasDos(corrida, async sufijo => {
      losCelulares.celulares = null;
      await enSuParte(
        corrida,
        CELULAR,
        'Con acceso',
        async () => {
          await llevar('.celulares-lista > h4:nth-of-type(2)');
          await pantalla(corrida, 'celular-lista', 'Los celulares del despacho', sufijo);
          await clicEn('.celular-usar');
          await hasta(js, `document.querySelector('.celular-qr svg')`);
          dice(
            (await js(`document.querySelector('.celular-qr svg').getAttribute('viewBox')`)) ===
              '0 0 53 53',
            'el código se ve completo, con su margen',
          );
          await llevar('.celular-panel');
          await pantalla(corrida, 'celular-codigo', 'Apunta la cámara a este código.', sufijo);
          await clicEn('.celular-panel .boton-acento');
          await llevar('.celulares-lista .peligro');
          await clicEn('.celulares-lista .peligro');
          await pantalla(corrida, 'celular-quitar', '¿Quitarle el acceso?', sufijo);
          await clicEn('.celulares-lista .pregunta-quita .boton-texto');
        },
        'copia',
      );
    });
    // Quien hace los papeles no ve las de otras compus; el titular, sí.
    await js('revisarDelDespacho().then(() => null)');
  },
};
