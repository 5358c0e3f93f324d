// La materialidad que recomienda el asistente, arriba del panel hasta que se decida.

import { porContestar } from '../../../asistente/sesiones/comun/tarjeta.ts';
import { armarAviso } from '../../../cimientos/panel/renderer/avisos.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { noLeToca } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { type Pintor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { conPunto } from '../../../cimientos/texto/comun/frases.ts';
import { botonFijar, notaDeLoQueFija, ponerFijar, porDecidir } from './a_distancia.ts';

const AVISO = 'aviso-materialidad';
let partes: { texto: HTMLElement; nota: HTMLElement } | undefined;

/** Quien pidió otras cifras ya contestó su tarjeta, y en el chat no hay nada que decidir. */
const dondeSeDecide = (): string =>
  (visor?.preguntas ?? []).some(una => porContestar(una) && una.materialidadDe === visor?.ejercicio)
    ? 'Falta que la decidas en el chat.'
    : 'Nadie la ha decidido: pídesela otra vez al asistente en “Antes de firmar”.';

export const pintores: readonly Pintor[] = [
  {
    de: [
      'pendientes',
      'avance',
      'fechas',
      'pedidoAlCliente',
      'correcciones',
      'equipo',
      'preguntas',
    ],
    pintar() {
      const materialidad = porDecidir().asi_materialidad;
      ponerOculto($(`#${AVISO}`)!, !materialidad);
      if (!materialidad) return;
      if (!partes) {
        partes = { texto: nodo('p'), nota: nodo('p', 'nota') };
        for (const [cual, parte] of Object.entries(partes)) parte.id = `${AVISO}-${cual}`;
        const fijar = con(nodo('div', 'aviso-botones'), botonFijar('asi_materialidad'));
        const titulo = 'La materialidad, por decidir';
        armarAviso(AVISO, 'materialidad', titulo, partes.texto, partes.nota, fijar);
      }
      const { texto, base, cuando } = materialidad;
      ponerTexto(partes.texto, `La materialidad que recomienda el asistente: ${conPunto(texto)}`);
      const porque = base ? `${conPunto(base)} ` : '';
      const dice = soloVer
        ? notaDeLoQueFija('asi_materialidad', cuando)
        : (noLeToca('materialidad')?.estado ?? dondeSeDecide());
      ponerTexto(partes.nota, `${porque}${dice}`);
      ponerFijar('asi_materialidad', cuando);
    },
  },
];
