// El renglón de una corrección que espera a quien la decide. No se autoriza desde aquí: se platica.

import type { YaDecidido } from '../../../cimientos/panel/comun/a_distancia.ts';
import { enEstaCopia } from '../../../cimientos/panel/renderer/en_esta.ts';
import { renglonTitulo } from '../../../cimientos/piezas/renderer/comunes.ts';
import { boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { verMas } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { citasEnLetra } from '../../../cimientos/texto/comun/comillas.ts';
import { platicar } from '../../platicas/renderer/platicar.ts';
import { aQuienEspera } from '../comun/palabras.ts';
import type { PartnerListItem } from '../comun/panel.ts';

const DE_HECHOS =
  'Es de hechos: sin prueba, ni el socio lo autoriza. Se le pide al cliente o no se autoriza.';
/** Qué se pide, el aviso, quién insistió y cuánto pesa; lo demás, a un clic. */
const A_LA_VISTA = 4;
/** Ya lo dice la pastilla. */
const EN_LA_PASTILLA = /^Espera /;

export interface Espera {
  una: PartnerListItem;
  /** Con qué papel la decide esta persona; null si no le toca. */
  como: 'socio' | 'encargado' | null;
  /** Lo que ya decidió viendo su copia, que todavía no lo dice. */
  ya: YaDecidido | null;
  /** También la puede decidir el encargado. */
  alEncargado: boolean;
}

export function filaEspera({ una, como, ya, alEncargado }: Espera): HTMLElement {
  const { id, que, cabeza, aviso, deHechos, esperaPrueba, renglones, saca } = una;
  const espera = (esperaPrueba || !como) && {
    tono: 'warn' as const,
    texto: aQuienEspera(esperaPrueba, alEncargado),
  };
  const dice = ya?.pastilla ?? espera;
  const chip = dice && pastillas([dice]);
  const asunto = {
    id,
    para: 'socio' as const,
    como,
    que,
    cabeza,
    aviso,
    deHechos,
    saca,
    aDistancia: enEstaCopia(),
  };
  const detalle = con(
    nodo('dl', 'pregunta-detalle'),
    ...renglones
      .filter(([letrero]) => !EN_LA_PASTILLA.test(letrero))
      .map(([letrero, dicho]) =>
        con(
          nodo('div'),
          nodo('dt', '', `${letrero}:`),
          nodo('dd', 'tal-cual', citasEnLetra(dicho)),
        ),
      ),
  );
  const fila = con(
    nodo('div', 'fila-lista fila-papel'),
    renglonTitulo(nodo('span', 'nombre-papel tal-cual', cabeza), chip),
    detalle,
    deHechos && !esperaPrueba && nodo('p', 'nota', DE_HECHOS),
    como &&
      !ya &&
      con(
        nodo('div', 'bloque-botones'),
        boton('boton-vidrio a-distancia', 'Platicarlo', () => platicar({ correccion: asunto })),
      ),
  );
  verMas(detalle, `sostenido-${id}`, A_LA_VISTA);
  return fila;
}
