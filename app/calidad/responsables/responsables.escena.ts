// «Quién responde por la calidad»: los cuatro papeles, a quién se le asignan y cómo los acepta.

import { crearDice, type Escena, enLasDos, hasta, pantalla } from '../../../photo/escena.ts';
import { enSuParte } from '../../../photo/parte_cuenta.ts';
import { foto as laCalidad } from './principal/ejemplo.ts';

const FILA = '.responsables [data-papel="independencia"]';

export const responsables: Escena = {
  nombre: 'responsables',
  abierta: true,
  async tomar(corrida) {
    const dice = crearDice('responsables');
    const { js, clicEn } = corrida;
    await enLasDos(corrida, sufijo =>
      enSuParte(corrida, 'Personas del despacho', 'Quién responde por la calidad', async () => {
        await js(`document.querySelector('.responsables').scrollIntoView()`);
        await pantalla(corrida, 'responsables', 'faltan 3', sufijo);
        await clicEn(`${FILA} .boton-vidrio`);
        await hasta(js, `document.querySelector('${FILA} [data-valor="titular"]')`);
        await clicEn(`${FILA} [role="radio"]:nth-child(2)`);
        await pantalla(corrida, 'responsables-asignar', '¿Le asignas a', sufijo);
        await clicEn(`${FILA} .pregunta-quita .boton-acento`);
        await pantalla(
          corrida,
          'responsables-asignado',
          'ya lo ve en su cuenta para aceptarlo',
          sufijo,
        );
        dice(laCalidad.responsables.actuales.independencia !== null, 'queda asignado');
        laCalidad.comoSiempre();
      }),
    );
    await enSuParte(
      corrida,
      'Tu acceso',
      'Por aceptar',
      async () => {
        await clicEn('.por-aceptar .boton-acento');
        await pantalla(corrida, 'responsables-aceptar', '¿Aceptas ser responsable operativo?');
      },
      'persona',
    );
    await enSuParte(
      corrida,
      'Quién responde por la calidad',
      'Nadie lo lleva todavía.',
      () => pantalla(corrida, 'responsables-de-todos', 'Nadie lo lleva todavía.'),
      'auxiliar',
    );
  },
};
