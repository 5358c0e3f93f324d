// El renglón de una corrección que espera a quien la decide. No se autoriza desde aquí: se platica.

import { juntarEn } from '../../../asistente/chat/renderer/pedidos/juntas.ts';
import type { YaDecidido } from '../../../cimientos/panel/comun/a_distancia.ts';
import { SIN_NOMBRE } from '../../../cimientos/panel/comun/pedidos.ts';
import {
  alDecirQueSi,
  enEsta,
  enEstaCopia,
  miNombre,
} from '../../../cimientos/panel/renderer/en_esta.ts';
import { renglonTitulo } from '../../../cimientos/piezas/renderer/comunes.ts';
import { boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { verMas } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { conPregunta, preguntaDe } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { citasEnLetra } from '../../../cimientos/texto/comun/comillas.ts';
import { platicar } from '../../platicas/renderer/platicar.ts';
import { aQuienEspera } from '../comun/palabras.ts';
import type { PartnerListItem } from '../comun/panel.ts';

const DE_HECHOS =
  'Es de hechos: sin prueba, ni el socio lo autoriza. Se le pide al cliente o no se autoriza.';
/** Ni con su fundamento entra sin un socio, y quien trabaja por su cuenta no lo tiene. */
const SE_QUEDA =
  'Un papel no sale del alcance sin un socio que lo decida: si lo retiras, el papel se queda.';
/** Qué se pide, el aviso, quién insistió y cuánto pesa; lo demás, a un clic. */
const A_LA_VISTA = 4;
/** Ya lo dice la pastilla. */
const EN_LA_PASTILLA = /^Espera /;

export interface Espera {
  una: PartnerListItem;
  /** Con qué papel la decide esta persona; null si no le toca. */
  como: 'socio' | 'encargado' | null;
  /** Trabaja por su cuenta: nadie más se la autoriza, y la retira o trae su fundamento. */
  sola: boolean;
  /** Lo que ya decidió viendo su copia, que todavía no lo dice. */
  ya: YaDecidido | null;
  /** También la puede decidir el encargado. */
  alEncargado: boolean;
}

const botonRetirar = ({ id, que }: PartnerListItem): HTMLElement =>
  conPregunta(boton('boton-vidrio', 'Retirarlo'), `retirar:${id}`, () => {
    const { trabajo } = enEsta();
    return {
      q: preguntaDe('retirarCorreccion'),
      async alSi() {
        const quien = miNombre() || SIN_NOMBRE;
        const suya = { trabajo, id, quien, resultado: 'se_queda' as const, vio: que };
        const { mensaje } = await alDecirQueSi(varemo.concluirCorreccion(suya), 'anotar');
        juntarEn(trabajo, { id, mensaje, visible: `Retiro lo que pedí: ${que} (${id})` });
      },
    };
  });

export function filaEspera({ una, como, sola, ya, alEncargado }: Espera): HTMLElement {
  const { id, que, cabeza, aviso, deHechos, esperaPrueba, renglones, saca } = una;
  const espera = (esperaPrueba || !(como || sola)) && {
    tono: 'warn' as const,
    texto: aQuienEspera(esperaPrueba, alEncargado),
  };
  const dice = ya?.pastilla ?? espera;
  const chip = dice && pastillas([dice]);
  const asunto = {
    id,
    para: sola ? ('persona' as const) : ('socio' as const),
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
    sola && saca && nodo('p', 'nota', SE_QUEDA),
    (como || sola) &&
      !ya &&
      con(
        nodo('div', 'bloque-botones'),
        sola && botonRetirar(una),
        !(sola && saca) &&
          boton('boton-vidrio a-distancia', 'Platicarlo', () => platicar({ correccion: asunto })),
      ),
  );
  verMas(detalle, `sostenido-${id}`, A_LA_VISTA);
  return fila;
}
