// «La copia para el socio» y «Tu celular», en «Tu cuenta»: prenderla, y emparejar un celular con su código.

import { foto as deNube } from '../../app/cimientos/nube/principal/ejemplo.ts';
import { foto as losCelulares } from '../../app/distancia/celular/principal/ejemplo.ts';
import { crearDice, type Escena, enLasDos, hasta, pantalla } from '../escena.ts';
import { enSuParte } from '../parte_cuenta.ts';

const COPIA = 'La copia para el socio';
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
      deNube.copia = false;
      losCelulares.celulares = null;
      await enSuParte(
        corrida,
        COPIA,
        'Apagada: ninguna',
        async () => {
          await pantalla(corrida, 'copia-apagada', 'Las auditorías de esta compu', sufijo);
          await clicEn('.copia-interruptor input');
          await pantalla(corrida, 'copia-prender', '¿Prenderla?', sufijo);
          await clicEn('.copia-seguro .boton-acento');
          await hasta(
            js,
            `document.querySelector('.copia-despacho').textContent.includes('Prendida:')`,
          );
          dice(
            await js(`!document.querySelector('.celular-usar').disabled`),
            'al prender la copia, el celular se puede emparejar sin abrir otra vez la hoja',
          );
          await clicEn('.copia-mia input');
          await pantalla(corrida, 'copia-una', 'deje de mandar su copia?', sufijo);
          await clicEn('.copia-mia .pregunta-quita .boton-texto');
        },
        'copia',
      );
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
    deNube.copia = null;
    await enSuParte(
      corrida,
      COPIA,
      'Lo deciden el titular',
      async () => {
        await pantalla(
          corrida,
          'copia-auxiliar',
          'Lo deciden el titular, el socio o el encargado.',
        );
        dice(
          await js(() =>
            [...document.querySelectorAll<HTMLLabelElement>('.copia-mias label')].every(
              ({ title }) => title !== '',
            ),
          ),
          'cada interruptor que no le toca dice quién lo decide',
        );
      },
      'auxiliar',
    );
    // Quien hace los papeles no ve las de otras compus; el titular, sí.
    await js('revisarDelDespacho().then(() => null)');
  },
};
