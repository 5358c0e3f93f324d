// «Quién la abrió», en el panel, y «Quién abrió cada auditoría», en la cuenta de quien la administra.

import { CUARENTA, ENCARGADAS } from '../../../photo/despacho_grande.ts';
import { PANEL } from '../../../photo/ejemplo_panel.ts';
import { crearDice, type Escena, enLasDos, hasta, lee, pantalla } from '../../../photo/escena.ts';
import { enSuParte } from '../../../photo/parte_cuenta.ts';
import { foto as delPanel } from '../../cimientos/panel/principal/ejemplo.ts';
import {
  foto as deEncargados,
  comoSiempre as encargadosComoSiempre,
} from '../encargados/principal/ejemplo.ts';
import { type CasoDeAccesos, comoSiempre, foto } from './principal/ejemplo.ts';

/** Lo que se lee en cada caso, con lo que tiene de especial. */
const CASOS: readonly [CasoDeAccesos, frase: string, Partial<typeof foto>][] = [
  ['nadie', 'Nadie la ha abierto todavía.', {}],
  ['primera-vez', 'se manda solo en unos minutos', { porMandar: true }],
  ['sin-red', 'se manda en cuanto vuelva', { porMandar: true, envio: 'sin_red' }],
];

export const accesos: Escena = {
  nombre: 'accesos',
  abierta: true,
  async tomar(corrida) {
    const { js, clicEn } = corrida;
    const dice = crearDice('accesos');
    /** Como al abrir la auditoría otra vez. */
    const ver = async () => {
      await js('pintarVisor(null)');
      delPanel.visor = PANEL;
      await js('varemo.visor().then(pintarVisor)');
      await hasta(js, `!document.getElementById('lista-accesos').hidden`);
      await js(`document.querySelector('#lista-accesos [aria-expanded="false"]')?.click()`);
      await js(`document.getElementById('lista-accesos').scrollIntoView({ block: 'start' })`);
    };
    await enLasDos(corrida, async sufijo => {
      comoSiempre();
      Object.assign(foto, { caso: 'completo', otras: 7, porMandar: true });
      await ver();
      await pantalla(corrida, 'accesos', 'abrió su copia', sufijo);
      const cerca = await lee(js, '#te-espera');
      dice(!cerca?.texto.includes('por borrar'), 'la copia de ayer todavía no espera a nadie');

      foto.copiaDesde = 4;
      await ver();
      await js(`document.getElementById('te-espera').scrollIntoView({ block: 'center' })`);
      await pantalla(corrida, 'accesos-te-espera', 'Copia por borrar', sufijo);
      await clicEn('[data-clave="porBorrar"] .boton-vidrio');
      await hasta(js, `document.getElementById('cuerpo-accesos').checkVisibility()`);
      await pantalla(corrida, 'accesos-por-borrar', 'su copia sigue en', sufijo);
    });
    for (const [caso, frase, suyo] of CASOS) {
      comoSiempre();
      Object.assign(foto, suyo, { caso });
      await ver();
      await pantalla(corrida, `accesos-${caso}`, frase);
    }
    comoSiempre();
    delPanel.visor = null;
    await js('pintarVisor(null)');
    await js('varemo.visor().then(pintarVisor)');

    await enLasDos(corrida, async sufijo => {
      await enSuParte(corrida, 'Quién abrió cada auditoría', 'Distribuidora Ejemplo', () =>
        pantalla(corrida, 'tu-cuenta-accesos', 'pidió un papel desde su celular', sufijo),
      );
    });
    deEncargados.auditorias = CUARENTA;
    foto.despacho = CUARENTA.flatMap(({ huella }, i) =>
      ENCARGADAS.slice(0, 1 + (i % 4)).flatMap(({ id, nombre }, j) =>
        [0, 1].map(k => ({
          quien: id,
          nombre,
          empresa: huella,
          que: 'abrio',
          fecha: new Date(Date.now() - (i + 40 * j + 160 * k) * 3_600_000).toISOString(),
        })),
      ),
    );
    await enSuParte(corrida, 'Quién abrió cada auditoría', 'Ver 35 más', () =>
      pantalla(corrida, 'tu-cuenta-accesos-cuarenta', '40 auditorías'),
    );
    comoSiempre();
    encargadosComoSiempre();
  },
};
