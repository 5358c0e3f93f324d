// Aprobar un papel que ya se leyó, o decir qué hay que cambiarle.

import {
  faltaQueEscojan,
  leTocaAprobar,
  type Papel,
  SE_ESCOGE_ANTES,
} from '../../app/cimientos/panel/comun/avance.ts';
import { con, nodo } from '../../app/cimientos/piezas/renderer/nodo.ts';
import { citado } from '../../app/cimientos/texto/comun/comillas.ts';
import { pastillaDe } from '../../app/distancia/decisiones/comun/de_la_copia.ts';
import type { Pendiente } from '../../app/dudas/pendientes/comun/panel.ts';
import { esDelPapel } from '../../app/dudas/pendientes/comun/sin_entrar.ts';
import { cuantosAbiertos, faltaPorQue } from '../../app/papeles/revision/comun/con_pendientes.ts';
import { cambioPedido } from '../../app/papeles/revision/comun/pedido.ts';
import { aprobar, pedirCambio } from '../copia/decisiones.ts';
import { type Copia, esElPapel } from '../copia/leer.ts';
import { claveDe } from '../copia/registros.ts';
import { pastilla, principal } from '../marco/piezas.ts';
import { abrirHoja, comoLlega } from './decidir.ts';
import { mandar } from './mandar.ts';
import { memoria, yaDecidi } from './memoria.ts';

/** Menos que esto no alcanza para comparar sus cifras. */
const POCO = 120_000;

function cuanto(ms: number): string {
  const minutos = Math.round(ms / 60_000);
  return minutos < 1 ? 'menos de un minuto' : minutos === 1 ? 'un minuto' : `${minutos} minutos`;
}

const cambiar = (copia: Copia, papel: Papel): void =>
  abrirHoja({
    de: copia,
    titulo: `Un cambio en ${citado(papel.nombre)}`,
    si: 'Mandar el cambio',
    cuerpo: [
      copia.papel === 'encargado'
        ? 'Queda como pendiente de este papel en la compu que lo lleva; el papel no se aprueba.'
        : 'Le llega al encargado de la auditoría como pendiente de este papel; el papel no se aprueba.',
      copia.vista.en_linea === false && comoLlega(copia.quien, false),
    ],
    campo: {
      deQue: papel.rubro,
      etiqueta: '¿Qué hay que cambiar?',
      falta: 'Escribe qué hay que cambiar.',
    },
    alSi: async texto => mandar(copia, await pedirCambio(copia, papel, texto)),
  });

/** Lo contestado, también desde aquí, no cambia el papel hasta que el asistente lo aplica. */
const sinEntrar = (copia: Copia, { atendida, contestada, espera, id }: Pendiente): boolean =>
  (contestada !== null && !espera) ||
  yaDecidi(copia, 'asi_pendiente', ({ pendiente }) => pendiente === id, atendida) !== null;

/** Lo que tiene abierto, a la vista de quien lo aprueba. */
const losAbiertos = (copia: Copia, suyos: readonly Pendiente[]): HTMLElement =>
  con(
    nodo('div', 'aparte'),
    nodo('strong', '', `Tiene ${cuantosAbiertos(suyos.length)}`),
    con(
      nodo('ul'),
      ...suyos.map(uno =>
        con(
          nodo('li', '', uno.titulo),
          uno.cuanto && nodo('span', 'nota', uno.cuanto),
          sinEntrar(copia, uno) &&
            nodo('span', 'nota', 'Ya se contestó, y todavía no entra a este papel.'),
        ),
      ),
    ),
  );

/** Mientras se lee puede llegar otra copia: cuentan los de hoy. */
function susAbiertos(copia: Copia, papel: Papel): Pendiente[] {
  const { abierta } = memoria;
  const hoy = abierta && claveDe(abierta.vista) === claveDe(copia.vista) ? abierta : copia;
  return hoy.pendientes.filter(uno => esDelPapel(uno, papel));
}

function revisar(copia: Copia, papel: Papel, desde: number): void {
  let abiertos = susAbiertos(copia, papel);
  const n = abiertos.length;
  const pedido = cambioPedido(copia.pedidos, papel, copia.ejercicio);
  abrirHoja({
    de: copia,
    titulo: `Aprobar ${citado(papel.nombre)}`,
    si: 'Aprobar',
    cuerpo: [
      n > 0 && losAbiertos(copia, abiertos),
      pedido && `${pedido.quien} pidió un cambio que todavía no entra: ${citado(pedido.texto)}.`,
      'Queda con tu nombre y la hora, para la versión que leíste: si allá ya es otra, no se aplica y te lo dice.',
      comoLlega(copia.quien, copia.vista.en_linea),
    ],
    campo: {
      deQue: papel.rubro,
      etiqueta:
        n > 0
          ? 'Por qué lo apruebas así'
          : copia.papel === 'encargado'
            ? 'Una nota (si quieres)'
            : 'Nota para el encargado (si quieres)',
      lugar: 'Queda como pendiente de este papel',
    },
    async alSi(nota, yaDijoQueSi) {
      const hoy = susAbiertos(copia, papel);
      const nuevos = hoy.filter(({ id }) => !abiertos.some(uno => uno.id === id));
      abiertos = hoy;
      if (nuevos.length > 0) {
        const cuales = nuevos.map(({ titulo }) => citado(titulo)).join('; ');
        const salio = nuevos.length === 1 ? 'salió otro pendiente' : 'salieron otros pendientes';
        return { error: `Mientras lo revisabas ${salio} de este papel: ${cuales}.` };
      }
      const error = faltaPorQue(hoy.length, nota);
      if (error) return { error };
      const abierto = Date.now() - desde;
      if (abierto < POCO && !yaDijoQueSi)
        return {
          pregunta: `Lo tuviste abierto ${cuanto(abierto)}. ¿Ya revisaste sus cifras contra su fuente?`,
          si: 'Sí, aprobarlo',
        };
      return mandar(copia, await aprobar(copia, papel, hoy, nota));
    },
    otra: { texto: 'Pedir un cambio', hacer: () => cambiar(copia, papel) },
  });
}

/** En qué va, si esta persona ya lo aprobó. */
export function comoVaAprobado(copia: Copia, papel: Papel): HTMLElement | null {
  const suya = yaDecidi(copia, 'aprobar', uno => esElPapel(uno, papel), papel.desde);
  return suya && pastilla(pastillaDe(suya));
}

export const leToca = ({ laFirmo, papel: decide }: Copia, papel: Papel): boolean =>
  decide !== null && leTocaAprobar(papel, laFirmo);

/** Al pie de un papel que ya se lee. `desde`: cuándo lo abrió. */
export function paraAprobar(copia: Copia, papel: Papel, desde: number): HTMLElement[] {
  if (!leToca(copia, papel)) return [];
  if (faltaQueEscojan(papel)) return [nodo('p', 'nota', SE_ESCOGE_ANTES)];
  return [comoVaAprobado(copia, papel) ?? principal('Aprobar', () => revisar(copia, papel, desde))];
}
