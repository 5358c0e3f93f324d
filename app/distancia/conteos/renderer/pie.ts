// Al pie de la hoja: quitar el conteo, y los archivos que salen de él.

import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { alDecirQueSi } from '../../../cimientos/panel/renderer/en_esta.ts';
import { botonQueGuarda } from '../../../cimientos/piezas/renderer/botones/guarda.ts';
import { mensajeDeForma } from '../../../cimientos/piezas/renderer/campos/formas.ts';
import { boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { preguntaEn } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { CountSheet } from '../comun/pintado.ts';
import { tambienEnElCelular } from './celular.ts';
import { tomaQuien } from './piezas.ts';

const quitarla = () =>
  `Se quita de esta auditoría con lo contado${tambienEnElCelular ? ' y deja de salir en tu celular' : ''}; sus fotos se quedan en la carpeta de la auditoría. No cambia nada del cliente. No tiene vuelta atrás: para contar otra vez, se arma de nuevo.`;

type Guardada = ReturnType<typeof varemo.tomaMemorandum>;

export function pieDeLaToma(
  { id, tipo, titulo, arqueo }: CountSheet,
  trabajo: Trabajo,
  alQuitar: () => unknown,
): HTMLElement {
  const pie = nodo('div', 'toma-pie');
  const botones = nodo('div', 'hoja-acciones');
  const mensaje = mensajeDeForma();

  const quitar = boton('boton-vidrio peligro', 'Quitarla', () => {
    const q = { pregunta: `¿Quitar “${titulo}”?`, texto: quitarla(), boton: 'Quitarla' };
    const alSi = async () => {
      await alDecirQueSi(varemo.tomaQuitar({ id, quien: tomaQuien() }, trabajo));
      alQuitar();
    };
    preguntaEn(pie, q, alSi, { reemplaza: botones, peligro: true });
  });

  const guardar = (clase: string, rotulo: string, armar: () => Guardada) =>
    botonQueGuarda(clase, rotulo, {
      llave: [trabajo, id, rotulo].join('|'),
      mensaje,
      armar,
      listo: ({ nombre }) => `Guardado: “${nombre}”.`,
      noQuedo: `El archivo de “${titulo}” no se guardó.`,
    });

  const esArqueo = tipo === 'arqueo';
  con(
    botones,
    !yaCerrada() && quitar,
    !esArqueo &&
      guardar('boton-vidrio', 'Guardar la hoja para contar', () =>
        varemo.tomaHoja({ id, contado: false }, trabajo),
      ),
    guardar(
      'boton-vidrio',
      esArqueo ? 'Guardar el arqueo en Excel' : 'Guardar lo contado en Excel',
      () => varemo.tomaHoja({ id, contado: true }, trabajo),
    ),
    // De una caja sin contar, lo que sigue es contarla.
    guardar(
      arqueo && !arqueo.contado ? 'boton-vidrio' : 'boton-acento',
      'Armar el memorándum',
      () => varemo.tomaMemorandum(id, trabajo),
    ),
  );
  return con(pie, botones, mensaje.renglon);
}
